#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbDimData.h"
#include "database/ZrDbEntity.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "dragging/ZrDynamicDimManager.h"
#include "grips/private/GripSizes.h"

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
    ZrDbGripData data = claim.data ? *claim.data : ZrDbGripData();
    data.index = claim.index;
    m_measures = known->measures(*entity, data, mode);
    for (int i = 0; i < static_cast<int>(m_measures.size()); ++i) {
        const auto& [from, isRadius, isOnLine] = m_measures[static_cast<std::size_t>(i)];
        const auto add = [&](ZrDbDimData* record, unsigned flags) {
            record->owner = claim.ent;
            record->flags |= flags;
            m_records.append(record);
        };
        add(ZirDDJig::makeAlnDimData(i * kinds + Length, from, m_grip, m_grip, m_plane, {.isFocal = i == 0}),
            isRadius ? DimDataFlag::Radius : DimDataFlag::Result);
        if (use == WhileDragged && !from.isEqualTo(m_grip))
            add(ZirDDJig::makeAlnDimData(i * kinds + Change, m_grip, m_grip, m_grip, m_plane, {}),
                DimDataFlag::Change | DimDataFlag::HiddenWhileZero);
        if (i == 0 && !isRadius && !isOnLine)
            add(ZirDDJig::makeAngDimData(i * kinds + Angle, from, m_grip, m_grip, m_grip, m_plane, {}),
                DimDataFlag::Absolute);
    }
}

void GripSizes::follow(const ZrGePoint3d& place)
{
    m_place = place;
    const double scale = ZrDynamicDimManager::calcDimScale();
    for (const ZrDbDimData* const record : m_records) {
        const auto which = static_cast<std::size_t>(record->appData / kinds);
        if (which >= m_measures.size() || record->setValue)
            continue;
        const ZrGePoint3d from = m_measures[which].from;
        if (record->appData % kinds == Angle) {
            ZirDDJig::layAngle(static_cast<ZrDb3PointAngularDimension&>(*record->dimension), from, place,
                               m_plane, scale);
            continue;
        }
        const bool isChange = record->appData % kinds == Change;
        const ZrGeVector3d way = place - from;
        const ZrGePoint3d start =
            isChange && !way.isZeroLength() ? from + way.normal() * from.distanceTo(m_grip) : from;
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
        engine->setDynDimManager(m_manager.get());
    } else if (engine && m_manager && engine->dynDimManager() == m_manager.get()) {
        engine->setDynDimManager(nullptr);
    }
}

ZrGePoint3d GripSizes::placeFor(const ZrDbDimData& record, double value, const ZrGePoint3d& near) const
{
    const ZrGePoint3d from = m_measures[static_cast<std::size_t>(record.appData / kinds)].from;
    const ZrGeVector3d way = near - from;
    if (record.appData % kinds == Angle) {
        const double angle = way.dotProduct(m_plane.yAxis) < 0 ? -value : value;
        return from + (m_plane.xAxis * std::cos(angle) + m_plane.yAxis * std::sin(angle)) * way.length();
    }
    const double length = record.appData % kinds == Change ? from.distanceTo(m_grip) + value : value;
    return from + (way.isZeroLength() ? m_plane.xAxis : way.normal()) * length;
}

ZrGePoint3d GripSizes::constrained(const ZrGePoint3d& place) const
{
    ZrGePoint3d result = place;
    for (const Held& each : m_held)
        result = placeFor(*each.record, each.value, result);
    return result;
}

std::optional<ZrGePoint3d> GripSizes::takeTyped(const ZrGeVector3d& way)
{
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
    std::erase_if(m_held, [edited](const Held& each) {
        return each.record == edited || each.record->appData / kinds != edited->appData / kinds ||
               (each.record->appData % kinds != Angle && edited->appData % kinds != Angle);
    });
    if (!edited->has(DimDataFlag::Withdrawn))
        m_held.push_back({edited, value});
    edited->set(DimDataFlag::Held, !edited->has(DimDataFlag::Withdrawn));
    return constrained(m_place);
}
