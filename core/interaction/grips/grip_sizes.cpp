/*
 * Turns the sizes that a grip changes into dimension records that the user sees and can type into.
 * The constructor collects the records, follow() lays them out anew for a place of the grip, and
 * show() lends them to the current dragger through a ZrDynamicDimManager. takeTyped() reads a
 * typed value back and keeps it in m_held, from where constrained() bends later places to it. A
 * record's appData leads to its entry in m_measures, and m_held points at records, so these lists
 * have to stay in step.
 */
#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbDimData.h"
#include "database/ZrDbEntity.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "dragging/ZrDynamicDimManager.h"
#include "grips/private/GripSizes.h"

// An owner with its own callback for this use fills m_records itself. Measures are taken for the
// rest only if the grip has a single owner and stands for neither a part nor the whole object.
GripSizes::GripSizes(const grip& place, Use use, unsigned mode) : m_grip(place.pt), m_place(place.pt)
{
    for (const gripee& claim : place.gripees) {
        const auto* const own =
            claim.data ? (use == WhileHovered ? &claim.data->hoverSizes : &claim.data->hotSizes) : nullptr;
        if (own && *own)
            (*own)(*claim.data, claim.ent, ZrDynamicDimManager::calcDimScale(), m_records);
        else if (place.gripees.size() == 1 && claim.part.isNull() && claim.index != gripee::wholeObject)
            addMeasures(claim, use, mode);
    }
    follow(m_place);
}

GripSizes::~GripSizes()
{
    // The dragger has to let go of the manager first, because the manager holds a pointer to
    // m_records.
    show(false);
    ZirDDJig::cleanDimData(m_records);
}

void GripSizes::addMeasures(const gripee& claim, Use use, unsigned mode)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(claim.ent);
    const auto* const known =
        entity ? ZrDbMultiModesGripPE::cast(entity->isA()->queryX(ZrDbMultiModesGripPE::desc())) : nullptr;
    if (!known || !m_plane.contains(m_grip))
        return;
    // A copy, since the claim's data is const and may carry another index than the claim.
    ZrDbGripData data = claim.data ? *claim.data : ZrDbGripData();
    data.index = claim.index;
    m_measures = known->measures(*entity, data, mode);
    for (int i = 0; i < static_cast<int>(m_measures.size()); ++i) {
        const GripMeasure& measure = m_measures[static_cast<std::size_t>(i)];
        // Skipped measures still use up their number: follow() and placeFor() find the measure as
        // appData / kinds and the kind as appData % kinds, so i has to be the place in m_measures.
        if (measure.growthFor)
            continue;
        const ZrGePoint3d from = measure.from;
        const auto add = [&](ZrDbDimData* record, unsigned flags) {
            record->owner = claim.ent;
            record->flags |= flags;
            m_records.append(record);
        };
        // A size that starts at nothing has no separate change: the length alone would say the
        // same.
        const bool changes = use == WhileDragged && !from.isEqualTo(m_grip);
        // A bare number is how far the grip goes, as where there are no boxes.
        const bool isChangeTyped = changes && measure.isOnLine && !measure.isRadius;
        add(ZirDDJig::makeAlnDimData(i * kinds + Length, from, m_grip, m_grip, m_plane,
                                     {.isFocal = i == 0 && !isChangeTyped}),
            measure.isRadius ? DimDataFlag::Radius : DimDataFlag::Result);
        if (changes)
            add(ZirDDJig::makeAlnDimData(i * kinds + Change, m_grip, m_grip, m_grip, m_plane,
                                         {.isFocal = i == 0 && isChangeTyped}),
                DimDataFlag::Change | (isChangeTyped ? 0 : DimDataFlag::HiddenWhileZero));
        // Only a first measure that is neither a radius nor bound to a line leaves the direction
        // free, so that an angle has a meaning.
        if (i == 0 && !measure.isRadius && !measure.isOnLine)
            add(ZirDDJig::makeAngDimData(i * kinds + Angle, from, m_grip, m_grip, m_grip, m_plane, {}),
                DimDataFlag::Absolute);
    }
}

ZrGeVector3d GripSizes::directionTo(const ZrGePoint3d& place, const ZrGePoint3d& from) const
{
    return place.isEqualTo(from) ? m_plane.xAxis : (place - from).normal();
}

// A size that has become less than nothing, or a change that makes it smaller, shows the sign that it is
// typed with.
void GripSizes::follow(const ZrGePoint3d& place)
{
    m_place = place;
    const double scale = ZrDynamicDimManager::calcDimScale();
    for (const ZrDbDimData* const record : m_records) {
        const auto which = static_cast<std::size_t>(record->appData / kinds);
        if (which >= m_measures.size() || record->setValue)
            continue;
        const GripMeasure& measure = m_measures[which];
        const ZrGePoint3d from = measure.fromAt(place);
        if (record->appData % kinds == Angle) {
            ZirDDJig::layAngle(static_cast<ZrDb3PointAngularDimension&>(*record->dimension), from, place,
                               m_plane, scale);
            continue;
        }
        const bool isChange = record->appData % kinds == Change;
        const bool hasSides = measure.isOnLine && !measure.isRadius;
        // On a line the direction stays that of the original grip, so passing the start gives a
        // negative length. With the start at 0 and the grip at 10, a place at 7 gives the change 7
        // - 10 = -3, and a place at -2 gives the length -2; both show the minus. Elsewhere the
        // direction turns with the place, and a length can't become negative.
        const ZrGeVector3d way = directionTo(hasSides ? m_grip : place, from);
        const ZrGePoint3d start = isChange ? from + way * measure.from.distanceTo(m_grip) : from;
        record->dimension->setDimensionText((place - start).dotProduct(way) < 0 ? L"-<>" : L"");
        ZirDDJig::layLength(static_cast<ZrDbAlignedDimension&>(*record->dimension), start, place, m_plane,
                            isChange ? scale * 2 : scale);
    }
}

void GripSizes::show(bool on)
{
    ZrDragger* const engine = curDragger();
    if (on && engine && !m_records.isEmpty()) {
        if (!m_manager)
            m_manager = std::make_unique<ZrDynamicDimManager>(&m_records);
        m_manager->setIsActive(true);
        m_manager->setInputStatus(-1);
        // The else branch below also runs when there are no records, and it takes back only a
        // manager of this object, not one that somebody else has set since.
        engine->setDynDimManager(m_manager.get());
    } else if (engine && m_manager && engine->dynDimManager() == m_manager.get()) {
        engine->setDynDimManager(nullptr);
    }
}

ZrGePoint3d GripSizes::placeFor(const ZrDbDimData& record, double value, const ZrGePoint3d& near) const
{
    const GripMeasure& measure = m_measures[static_cast<std::size_t>(record.appData / kinds)];
    const ZrGePoint3d from = measure.from;
    if (record.appData % kinds == Angle) {
        // An angle, in radians, turns the place around the start and keeps its distance. Below the
        // x axis, a typed 0.5 means -0.5 unless the record is a bearing.
        const ZrGeVector3d way = near - from;
        const bool isBelow = !record.has(DimDataFlag::Bearing) && way.dotProduct(m_plane.yAxis) < 0;
        const double angle = isBelow ? -std::fabs(value) : value; // a typed minus is one on both sides
        return from + (m_plane.xAxis * std::cos(angle) + m_plane.yAxis * std::sin(angle)) * way.length();
    }
    // A change counts from the original size: 10 with a typed -3 gives the length 7.
    const double length = record.appData % kinds == Change ? from.distanceTo(m_grip) + value : value;
    if (measure.gripFor)
        return measure.gripFor(length);
    return from + directionTo(measure.isOnLine ? m_grip : near, from) * length;
}

ZrGePoint3d GripSizes::constrained(const ZrGePoint3d& place) const
{
    ZrGePoint3d result = place;
    // Each value works on the result of the one before. From a start at (0, 0), the place (6, 8)
    // with length 5 becomes (3, 4), and a held angle of 90 degrees then makes it (0, 5). The other
    // order passes through (0, 10) and ends at the same place.
    for (const Held& each : m_held)
        result = placeFor(*each.record, each.value, result);
    return result;
}

std::optional<ZrGePoint3d> GripSizes::held() const
{
    return m_held.empty() ? std::nullopt : std::optional(constrained(m_place));
}

std::optional<ZrGePoint3d> GripSizes::takeTyped(const ZrGeVector3d& way)
{
    // The record and its value are read before clearTypedValue() drops what was typed. Without a
    // typed value the place comes back as it is; an empty result means that the record's own
    // setter was used instead.
    ZrDbDimData* const edited = m_manager && m_manager->isValueTyped() ? m_manager->editData() : nullptr;
    const double value = m_manager ? m_manager->typedValue() : 0;
    if (m_manager)
        m_manager->clearTypedValue();
    if (!edited)
        return m_place;
    if (edited->setValue) {
        const ZrDbObjectPointer<ZrDbEntity> entity(edited->owner, ZrDb::kForWrite);
        if (entity)
            edited->setValue(edited, &*entity, value, way);
        return {};
    }
    // What stays is at most an angle beside a length or change of the same measure. A new length
    // replaces a held change, since both fix the distance, and a value for another measure drops
    // everything held before.
    std::erase_if(m_held, [edited](const Held& each) {
        return each.record == edited || each.record->appData / kinds != edited->appData / kinds ||
               (each.record->appData % kinds != Angle && edited->appData % kinds != Angle);
    });
    // A withdrawn value has just been erased above and is not put back, which frees the grip in
    // that respect.
    if (!edited->has(DimDataFlag::Withdrawn))
        m_held.push_back({edited, value});
    edited->set(DimDataFlag::Held, !edited->has(DimDataFlag::Withdrawn));
    return constrained(m_place);
}
