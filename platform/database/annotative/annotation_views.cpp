// Which of its own scales an object shows in a view, and how it looks there.
#include <algorithm>
#include <cmath>

#include "database/annotative/annotation_data.h"
#include "database/drawing_units.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "geometry/matrices.h"
#include "runtime/units.h"

using zr::annotationOf;

// What an object counts in, and so the scales that it has: blocks may come from other drawings.
static int unitOf(const ZrDbEntity& entity, const ZrDbDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(entity.ownerId());
    const int own = block && !block->isLayout() ? block->blockInsertUnits() : 0;
    return own ? own : drawing.insunits();
}

// How many times shorter the sheet is in truth: 20:1 in meters is 1:50 in millimeters. 0: the unit has no
// length.
static double trueReduction(const ZrDbScale& scale, int unit)
{
    constexpr double millimetre = 0.001;
    return zr::metresOfUnit(unit) / millimetre / (zr::isMetricUnit(unit) ? 1 : zr::inch) / scale.scale();
}

namespace
{

constexpr double rounding = 1e-9;

// The scale of a view, beside which those of an object are held.
class SeenScale
{
public:
    // `unit`: of the object.
    SeenScale(const ZrDbScale& seen, int unit)
        : m_seen(seen), m_unit(unit), m_unitSeen(seen.database()->insunits()),
          m_reduction(trueReduction(seen, m_unitSeen)),
          m_haveLengths(m_reduction > 0 && zr::metresOfUnit(unit) > 0)
    {
    }

    // How many times larger letters are there that have their size at that scale.
    double enlarges(const ZrDbScale& own) const
    {
        return m_haveLengths ? trueReduction(own, m_unit) / m_reduction : m_seen.scale() / own.scale();
    }

    bool isSame(const ZrDbScale& own) const
    {
        return m_unit == m_unitSeen || !m_haveLengths
                   ? own.scaleName().equalsNoCase(m_seen.scaleName()) && own.scale() == m_seen.scale()
                   : std::abs(enlarges(own) - 1) < rounding;
    }

private:
    const ZrDbScale& m_seen;
    const int m_unit, m_unitSeen;
    const double m_reduction;
    const bool m_haveLengths;
};

} // namespace

// It may have come with the scales of another drawing, as a part of a block or of what this one refers to.
// Null: it has none for that.
static ZrDbObjectId ownScale(const ZrDbEntity& entity, ZrDbObjectId seen)
{
    const zr::AnnotationData& data = annotationOf(entity);
    if (data.indexOf(seen) < data.contexts.size())
        return seen;
    if (data.contexts.empty() || seen.isNull())
        return {};
    const ZrDbDatabase& drawing = *data.contexts.front().scale.database();
    const int unit = unitOf(entity, drawing);
    if (&drawing == seen.database() && unit == drawing.insunits())
        return {};
    const ZrDbObjectPointer<ZrDbScale> wanted(seen);
    if (!wanted)
        return {};
    const SeenScale scale(*wanted, unit);
    for (const ZrDbObjectContextData& each : data.contexts)
        if (const ZrDbObjectPointer<ZrDbScale> own(each.scale); own && scale.isSame(*own))
            return each.scale;
    return {};
}

// The one that comes nearest in size; of two that are as near, the one with the larger letters. It mustn't
// depend on what the model shows: nobody looks at finished sheets again.
static ZrDbObjectId nearestScale(const ZrDbEntity& entity, ZrDbObjectId seen)
{
    const std::vector<ZrDbObjectContextData>& contexts = annotationOf(entity).contexts;
    const ZrDbObjectPointer<ZrDbScale> wanted(seen);
    if (contexts.empty() || !wanted)
        return {};
    const SeenScale scale(*wanted, unitOf(entity, *contexts.front().scale.database()));
    ZrDbObjectId nearest;
    double least = 0, largest = 0;
    for (const ZrDbObjectContextData& each : contexts) {
        const ZrDbObjectPointer<ZrDbScale> own(each.scale);
        if (!own)
            continue;
        const double enlarged = scale.enlarges(*own), away = std::abs(std::log(enlarged));
        if (!nearest.isNull() && (away > least + rounding || (away > least - rounding && enlarged < largest)))
            continue;
        nearest = each.scale;
        least = away;
        largest = enlarged;
    }
    return nearest;
}

ZrDbObjectId zr::scaleSeenAt(const ZrDbEntity& entity, ZrDbObjectId scale)
{
    const ZrDbObjectId own = ownScale(entity, scale);
    return own.isNull() ? nearestScale(entity, scale) : own;
}

AnnotationView zrdbAnnotationView(const ZrDbEntity& entity, ZrDbObjectId scale, bool allVisible)
{
    const zr::AnnotationData& data = annotationOf(entity);
    if (data.contexts.empty() || scale.isNull() || data.shown == scale)
        return AnnotationView::AsItIs;
    if (!allVisible && ownScale(entity, scale).isNull())
        return AnnotationView::Hidden;
    return zr::scaleSeenAt(entity, scale) == data.shown ? AnnotationView::AsItIs : AnnotationView::Otherwise;
}

std::unique_ptr<ZrDbEntity> zrdbCopyAtScale(const ZrDbEntity& entity, ZrDbObjectId seen)
{
    const ZrDbObjectId scale = zr::scaleSeenAt(entity, seen);
    std::unique_ptr<ZrDbEntity> copy(ZrDbEntity::cast(entity.clone()));
    ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(&entity);
    if (!copy || !kind)
        return nullptr;
    kind->settleCopy(*copy, entity);
    if (kind->applyScale(copy.get(), scale) != Zorv::eOk)
        return nullptr;
    zrdbKeepShownScaleOnly(*copy);
    return copy;
}

bool zrdbFollowsPaper(const ZrDbEntity& entity)
{
    const auto* const reference = ZrDbBlockReference::cast(&entity);
    if (!reference)
        return annotationOf(entity).followsPaper;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference->blockTableRecord());
    return block && annotationOf(*block).followsPaper;
}

void zrdbTurnAlong(ZrDbEntity& entity, const ZrGeVector3d& way)
{
    const ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(&entity);
    const ZrDbAnnotativeObjectPE::Pose pose = kind ? kind->poseOf(entity) : ZrDbAnnotativeObjectPE::Pose();
    const ZrGeVector3d wanted = way - pose.normal * pose.normal.dotProduct(way);
    if (pose.way.isZeroLength() || wanted.isZeroLength())
        return; // or it is seen from its edge
    if (const double angle = pose.way.angleTo(wanted, pose.normal); angle != 0)
        std::ignore = entity.transformBy(ZrGeMatrix3d::rotation(angle, pose.normal, pose.place));
}
