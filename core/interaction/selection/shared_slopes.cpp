#include "selection/shared_slopes.h"

#include <algorithm>

#include "database/ZrDbEntity.h"
#include "selection/ways_on_slopes.h"

static bool liesOn(const ZrGePlane& slope, const ZrDbEntity& object)
{
    constexpr double typed = 1e-3; // places have few decimals
    ZrGePlane own;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    if (object.getPlane(own, planarity) != Zorv::eOk || planarity == ZrDb::kNotPlanar ||
        (planarity == ZrDb::kPlanar && !own.isParallelTo(slope)))
        return false;
    ZrArray<ZrGePoint3d> points;
    object.getStretchPoints(points);
    return !points.isEmpty() && std::ranges::all_of(points, [&](const ZrGePoint3d& point) {
        return slope.distanceTo(point) <= typed;
    });
}

void SharedSlopes::add(const ZrGePlane& slope)
{
    const auto isSame = [&](const ZrGePlane& other) { return other.isCoplanarTo(slope); };
    if (std::ranges::none_of(m_planes, isSame))
        m_planes.push_back(slope);
}

ZrGeVector3d SharedSlopes::below(const ZrDbEntity& object) const
{
    const auto isBelow = [&](const ZrGePlane& slope) { return liesOn(slope, object); };
    const auto first = std::ranges::find_if(m_planes, isBelow);
    const bool isOnlyOne = first != m_planes.end() && std::none_of(first + 1, m_planes.end(), isBelow);
    return isOnlyOne ? first->normal() : ZrGeVector3d();
}

ZrGeVector3d wayBeside(const ZrGeVector3d& slope, const ZrGeVector3d& led)
{
    return !slope.isZeroLength() && keepsSlope(slope, led) ? wayOnSlope(slope, led) : led;
}
