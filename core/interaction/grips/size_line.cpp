#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbPartGripsPE.h"
#include "geometry/plane.h"
#include "grips/private/SizeLine.h"
#include "requests/drawing_face.h"
#include "viewports/ZrViewport.h"

static std::vector<GripMeasure> measuresOf(const gripee& claim, unsigned mode)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(claim.ent);
    if (!entity || claim.index == gripee::wholeObject || (claim.data && claim.data->appData))
        return {};
    if (!claim.part.isNull()) {
        const ZrDbPartGripsPE* const known = ZrDbPartGripsPE::of(*entity);
        return known ? known->measures(*entity, claim.part, claim.index) : std::vector<GripMeasure>();
    }
    const auto* const known = ZrDbMultiModesGripPE::cast(entity->isA()->queryX(ZrDbMultiModesGripPE::desc()));
    ZrDbGripData data = claim.data ? *claim.data : ZrDbGripData();
    data.index = claim.index;
    return known ? known->measures(*entity, data, mode) : std::vector<GripMeasure>();
}

static ZrArray<ZrGePoint3d> ownGripsOf(const ZrDbEntity& object)
{
    ZrArray<ZrGePoint3d> points;
    ZrArray<int> snapModes, geometryIds;
    object.getGripPoints(points, snapModes, geometryIds);
    return points;
}

// How far the grip goes if it is pulled; none: it refuses.
static std::optional<ZrGeVector3d> gone(const ZrDbEntity& object, int grip, const ZrGeVector3d& pull)
{
    const std::unique_ptr<ZrDbEntity> copy(ZrDbEntity::cast(object.clone()));
    if (!copy || copy->moveGripPointsAt({grip}, pull) != Zorv::eOk)
        return {};
    const ZrArray<ZrGePoint3d> before = ownGripsOf(object), after = ownGripsOf(*copy);
    return grip < after.length() ? std::optional(after[grip] - before[grip]) : std::nullopt;
}

static bool isHeldAlone()
{
    return std::ranges::count(allGrips(), grip::kHot, &grip::mode) == 1;
}

// Some grips slide along one line, wherever they are pulled in the plane of their object: a copy shows it.
// Together with others they may go anywhere.
static std::optional<ZrGeVector3d> lineOfSliding(const grip& held)
{
    const gripee& claim = held.gripees.front();
    const ZrDbObjectPointer<ZrDbEntity> entity(claim.ent);
    ZrGePlane plane;
    ZrDb::Planarity planarity{};
    if (!entity || !isHeldAlone() || !claim.part.isNull() || !claim.isKnownByIndex() ||
        entity->getPlane(plane, planarity) != Zorv::eOk || planarity != ZrDb::kPlanar)
        return {};
    const ZrArray<ZrGePoint3d> all = ownGripsOf(*entity);
    if (claim.index < 0 || claim.index >= all.length() || !all[claim.index].isEqualTo(held.pt))
        return {}; // an application has placed it
    double size = 0;
    for (const ZrGePoint3d& each : all)
        size = std::max(size, each.distanceTo(held.pt));
    constexpr double share = 0.01, tolerance = 1e-4; // more than rounding, less than the bend of a curve
    const double step = size * share, least = step * tolerance;
    std::optional<ZrGeVector3d> line;
    for (const ZrGeVector3d& way : {plane.xAxis(), plane.yAxis(), -plane.xAxis(), -plane.yAxis()}) {
        const ZrGeVector3d pull = way * step;
        const std::optional<ZrGeVector3d> slid = gone(*entity, claim.index, pull);
        if (!slid || slid->length() <= least) // such as a row that can't get lower
            continue;
        line = line.value_or(slid->normal());
        if ((*slid - *line * line->dotProduct(pull)).length() > least)
            return {};
    }
    return line;
}

std::optional<SizeLine> SizeLine::of(const grip& held, unsigned mode)
{
    if (held.gripees.size() != 1)
        return {};
    const std::vector<GripMeasure> measures = measuresOf(held.gripees.front(), mode);
    if (const auto line = measures.empty() && !mode ? lineOfSliding(held) : std::nullopt)
        return SizeLine(held.pt, *line);
    const bool isSize = measures.size() == 1 &&
                        (measures[0].isRadius || measures[0].isOnLine || measures[0].growthFor) &&
                        !measures[0].from.isEqualTo(held.pt);
    return isSize ? std::optional(SizeLine(held.pt, measures[0])) : std::nullopt;
}

SizeLine::SizeLine(const ZrGePoint3d& at, const GripMeasure& measure)
    : m_at(at), m_measure(measure), m_way((at - measure.from).normal())
{
}

// Seen from where the user looks, the grip lies as near to the pointer as its line allows. A point of another
// object says how far: a face comes to lie flush with it.
ZrGePoint3d SizeLine::follow(const ZrGePoint3d& pointed, bool isSnapped) const
{
    const ZrViewport* const viewport = GetCurVP();
    if (!m_measure || !m_measure->isOnLine || !viewport)
        return pointed;
    constexpr double leastLength = 1e-3; // of a line that points at the viewer
    const ZrGeVector3d sight = sightThrough(*viewport, viewport->cvwtd(pointed)).towardsViewer;
    const ZrGeVector3d across = m_way - sight * m_way.dotProduct(sight);
    if (isSnapped)
        return m_at + m_way * (pointed - m_at).dotProduct(m_way);
    if (across.length() < leastLength)
        return m_at;
    return m_at + m_way * ((pointed - m_at).dotProduct(across) / across.dotProduct(across));
}

double SizeLine::measured(const ZrGePoint3d& pointed) const
{
    if (!m_measure)
        return std::fabs((pointed - m_at).dotProduct(m_way));
    if (m_measure->growthFor)
        return m_measure->growthFor(pointed);
    const ZrGePoint3d place = follow(pointed, false);
    return m_measure->isRadius ? m_measure->fromAt(place).distanceTo(place)
                               : (place - m_at).dotProduct(m_way);
}

ZrGePoint3d SizeLine::typed(double distance) const
{
    if (m_measure->gripFor)
        return m_measure->gripFor(distance);
    return (m_measure->isRadius ? m_measure->from : m_at) + m_way * distance;
}

ZrGePoint3d SizeLine::slid(const ZrGePoint3d& place) const
{
    constexpr double across = 1e-9; // as ORTHO may lead: that shows no side
    const double distance = place.distanceTo(m_at), along = (place - m_at).dotProduct(m_way);
    return std::fabs(along) > across * distance ? m_at + m_way * std::copysign(distance, along) : place;
}
