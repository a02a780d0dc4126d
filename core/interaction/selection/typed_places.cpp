#include "selection/typed_places.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/area.h"
#include "geometry/boxes.h"
#include "requests/meant_places.h"
#include "selection/sub_selection.h"

static constexpr double near = 1e-6;

enum class Height { AsTyped, Any };

// To the object, or to the box around it.
static std::optional<ZrGeVector3d> wayFrom(const LocalPoint& typed, const ZrDbEntity& entity, Height height)
{
    const ZrGePoint3d place = inWorld(typed);
    const ZrGeVector3d up = inWorld(localUp);
    const auto counting = [&](const ZrGeVector3d& way) {
        return height == Height::AsTyped ? way : up.crossProduct(way);
    };
    ZrGePoint3d closest;
    if (const ZrDbCurve* const curve = ZrDbCurve::cast(&entity)) {
        const auto status = height == Height::AsTyped ? curve->getClosestPointTo(place, closest)
                                                      : curve->getClosestPointTo(place, up, closest);
        return status == Zorv::eOk ? counting(closest - place) : ZrGeVector3d(INFINITY, 0, 0);
    }
    ZrDbExtents extents;
    if ((!isHeightTyped() && !up.isParallelTo(ZrGeVector3d::kZAxis)) ||
        entity.getGeomExtents(extents) != Zorv::eOk || !extents.isValid())
        return {};
    const ZrGePoint3d low = extents.minPoint(), high = extents.maxPoint();
    for (int axis = 0; axis < 3; ++axis)
        closest[axis] = std::clamp(place[axis], low[axis], high[axis]);
    const ZrGeVector3d way = counting(closest - place);
    // Above and below its box it may be anywhere.
    return isHeightTyped() || way.length() > near ? std::optional(way) : std::nullopt;
}

static Height heightThatCounts()
{
    return isHeightTyped() ? Height::AsTyped : Height::Any;
}

Passes passesAt(const ZrDbEntity& entity, const LocalPoint& typed)
{
    const auto way = wayFrom(typed, entity, heightThatCounts());
    return !way ? Passes::Unknown : way->length() <= near ? Passes::There : Passes::Beside;
}

std::optional<Misfit> misfitOf(const ZrDbEntity& entity, const LocalPoint& typed)
{
    const Passes passes = passesAt(entity, typed);
    if (passes != Passes::Beside)
        return passes == Passes::There ? std::optional(Misfit{false, 0}) : std::nullopt;
    ZrGeVector3d sight;
    double ignored = 0;
    if (!isHeightTyped() || !zredComputePickParams(inWorld(typed), sight, ignored))
        return Misfit();
    const double depth = std::abs(wayFrom(typed, entity, Height::AsTyped)->dotProduct(sight));
    return Misfit{wayFrom(typed, entity, Height::Any)->length() > near, std::max(depth, 2 * near)};
}

double distanceFrom(const LocalPoint& typed, const ZrDbCurve& curve)
{
    return wayFrom(typed, curve, heightThatCounts())->length();
}

// Of its outlines each second one is filled, and texts are left out.
static bool fills(const ZrDbImpHatch& hatch, ZrGePoint2d place, double fineness)
{
    bool isFilled = false, isInText = false;
    for (const ZrDbHatchLoop& loop : hatch.loops)
        if (zr::contains(loop.outline(fineness), place))
            loop.type& ZrDbHatch::kTextbox ? isInText = true : isFilled = !isFilled;
    return isFilled && !isInText;
}

std::optional<double> reachOnHatch(const ZrDbEntity& entity, const LocalPoint& typed)
{
    constexpr double rounding = 1e-2; // of the hatch's size
    const auto* const hatch = ZrDbHatch::cast(&entity);
    ZrDbExtents extents;
    if (!hatch || hatch->getGeomExtents(extents) != Zorv::eOk)
        return {};
    const ZrGeMatrix3d toPlane = hatch->impHatch()->toWorld().inverse();
    const ZrGeVector3d up = toPlane * inWorld(localUp);
    ZrGePoint3d place = toPlane * inWorld(typed);
    if (!isHeightTyped() && std::abs(up.z) > near)
        place -= up * (place.z / up.z);
    const double reach = rounding * extents.minPoint().distanceTo(extents.maxPoint());
    const bool isOnIt = std::abs(place.z) <= std::max(near, shownStep()) &&
                        fills(*hatch->impHatch(), {place.x, place.y}, reach);
    return isOnIt ? std::optional(std::max(reach, shownStep())) : std::nullopt;
}

double meantUpTo(double nearest)
{
    constexpr double clearly = 2; // times as far
    ZrGeVector3d ignored;
    double pickBox = 0;
    zredComputePickParams({}, ignored, pickBox);
    return nearest <= near ? near : nearest <= pickBox ? clearly * nearest : INFINITY;
}

Misfit meantUpTo(const Misfit& best)
{
    const double most = meantUpTo(best.depth);
    return most < INFINITY ? Misfit{best.isBeside, most} : Misfit();
}

double reachOfFaces(const ZrGePoint3d& place)
{
    const double rounding = std::max(near, shownStep());
    ZrGeVector3d ignored;
    double pickBox = 0;
    zredComputePickParams(place, ignored, pickBox);
    return std::abs(LocalPoint::fromWorld(place).z) > rounding ? std::max(rounding, pickBox) : rounding;
}

std::optional<WayToFace> wayToNearestFace(const ZrGePoint3d& place, double reach, const FirstHit& firstHit)
{
    constexpr double before = 1e-5; // else a face at the place itself may be missed
    const ZrGeVector3d &x = ZrGeVector3d::kXAxis, &y = ZrGeVector3d::kYAxis, &z = ZrGeVector3d::kZAxis;
    WayToFace nearest;
    for (const ZrGeVector3d& way : {z, x, y, -z, -x, -y}) {
        const ZrGePoint3d start = place - way * before;
        const std::optional<double> hit = firstHit(start, way);
        const double distance = hit ? std::abs(*hit - before) : INFINITY;
        if (distance < nearest.distance - before)
            nearest = {start, way, distance};
        if (distance <= before)
            break;
    }
    return nearest.distance <= std::max(reach, before) ? std::optional(nearest) : std::nullopt;
}
