#include "selection/typed_places.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbExtents.h"
#include "geometry/boxes.h"
#include "requests/meant_places.h"
#include "selection/sub_selection.h"

static constexpr double near = 1e-6;

// To the object, or to the box around it.
static std::optional<ZrGeVector3d> wayFrom(const LocalPoint& typed, const ZrDbEntity& entity)
{
    const ZrGePoint3d place = inWorld(typed);
    const ZrGeVector3d up = inWorld(localUp);
    const bool hasHeight = isHeightTyped();
    ZrGePoint3d closest;
    if (const ZrDbCurve* const curve = ZrDbCurve::cast(&entity)) {
        const auto status = hasHeight ? curve->getClosestPointTo(place, closest)
                                      : curve->getClosestPointTo(place, up, closest);
        const ZrGeVector3d way = closest - place;
        return status != Zorv::eOk ? ZrGeVector3d(INFINITY, 0, 0) : hasHeight ? way : up.crossProduct(way);
    }
    ZrDbExtents extents;
    if (!hasHeight || entity.getGeomExtents(extents) != Zorv::eOk || !extents.isValid())
        return {};
    const ZrGePoint3d low = extents.minPoint(), high = extents.maxPoint();
    for (int axis = 0; axis < 3; ++axis)
        closest[axis] = std::clamp(place[axis], low[axis], high[axis]);
    return closest - place;
}

Passes passesAt(const ZrDbEntity& entity, const LocalPoint& typed)
{
    const auto way = wayFrom(typed, entity);
    return !way ? Passes::Unknown : way->length() <= near ? Passes::There : Passes::Beside;
}

std::optional<double> depthFrom(const LocalPoint& typed, const ZrDbEntity& entity)
{
    const auto way = wayFrom(typed, entity);
    if (!way || way->length() <= near)
        return way ? std::optional(0.) : std::nullopt;
    ZrGeVector3d sight;
    double ignored = 0;
    const bool isSeen = isHeightTyped() && zredComputePickParams(inWorld(typed), sight, ignored);
    return isSeen ? std::max(std::abs(way->dotProduct(sight)), 2 * near) : INFINITY;
}

double meantUpTo(double nearest)
{
    constexpr double clearly = 2; // times as far
    ZrGeVector3d ignored;
    double pickBox = 0;
    zredComputePickParams({}, ignored, pickBox);
    return nearest <= near ? near : nearest <= pickBox ? clearly * nearest : INFINITY;
}
