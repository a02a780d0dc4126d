/*
 * Relates planes and movements to the direction in which the user looks. Nearly everything here
 * starts from userAxisAlongSight, which replaces the exact sight by an axis of the user's system,
 * so that a slightly turned view still counts as a plan or a front. From it follow whether a plane
 * faces him, whether points slide in it, and how a movement is bent to stay in it.
 */
#include "selection/ways_on_slopes.h"

#include <cmath>
#include <numbers>

#include "application/current_drawing.h"
#include "database/local_points.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"
#include "viewports/ZrViewport.h"

static constexpr double alongIt = 0.95;

// In a plan his Z axis, in a view of the front his Y axis.
static ZrGeVector3d userAxisAlongSight()
{
    const ZrViewport* const viewport = GetCurVP();
    // The difference of two points leaves the direction without the view's position. With no
    // viewport the zero vector passes no test below, and the user's Z axis is taken.
    const ZrGeVector3d sight =
        viewport ? (viewport->cvdtw({0, 0, 1}) - viewport->cvdtw({0, 0, 0})).normal() : ZrGeVector3d();
    // A cosine above 0.95 means within about 18 degrees of the axis, to either side.
    for (const LocalVector& each : {LocalVector(1, 0, 0), LocalVector(0, 1, 0)})
        if (const ZrGeVector3d axis = inWorld(each); std::fabs(axis.dotProduct(sight)) > alongIt)
            return axis;
    return inWorld(localUp);
}

ZrGeVector3d wayOnSlope(const ZrGeVector3d& normal, const ZrGeVector3d& way)
{
    const ZrGeVector3d axis = userAxisAlongSight();
    const double slope = axis.dotProduct(normal);
    // Shifts the way along the sight until it lies in the plane, so it looks the same to the user.
    // Seen along Z, (1, 0, 0) on a plane with normal (-0.6, 0, 0.8) becomes (1, 0, 0.75). Planes
    // seen almost from their edge are left out, as the division would make the shift huge.
    return std::fabs(slope) < steepestPlane ? way : way - axis * (way.dotProduct(normal) / slope);
}

bool facesUser(const ZrGeVector3d& normal)
{
    return normal.isParallelTo(userAxisAlongSight());
}

bool hides(const ZrGePoint3d& one, const ZrGePoint3d& other)
{
    const ZrGeVector3d way = other - one;
    return !way.isZeroLength() && way.isParallelTo(userAxisAlongSight());
}

bool isPlan()
{
    return std::fabs(userAxisAlongSight().z) > alongIt;
}

bool keepsSlope(const ZrGeVector3d& normal, const ZrGeVector3d& way)
{
    // The small addition makes a plane at exactly 45 degrees count as not sliding in views other
    // than a plan.
    constexpr double halfSeen = std::numbers::sqrt2 / 2 + 1e-6, level = 1e-6;
    const ZrGeVector3d sight = userAxisAlongSight();
    // The default way is zero and passes the first test, which leaves the plane alone to decide.
    return std::fabs(sight.dotProduct(way)) < level &&
           std::fabs(sight.dotProduct(normal)) >= (isPlan() ? steepestPlane : halfSeen);
}

template <class... Kinds> static std::optional<ZrGeVector3d> normalOfAny(const ZrDbEntity& object)
{
    std::optional<ZrGeVector3d> normal;
    const auto ask = [&](const auto* known) {
        if (known)
            normal = known->normal();
    };
    (ask(Kinds::cast(&object)), ...);
    return normal;
}

static std::optional<ZrGeVector3d> normalOfFlat(const ZrDbEntity& object)
{
    if (const auto* const ellipse = ZrDbEllipse::cast(&object); ellipse && !ellipse->isClosed())
        return ellipse->normal(); // a whole one goes by its centre only, as a circle does
    return normalOfAny<ZrDbPolyline, ZrDb2dPolyline, ZrDbArc, ZrDbFilledArea, ZrDbMline>(object);
}

ZrGeVector3d wayOnSlope(const ZrDbEntity& object, const ZrGeVector3d& way)
{
    const std::optional<ZrGeVector3d> normal = normalOfFlat(object);
    return normal ? wayOnSlope(*normal, way) : way;
}

std::optional<ZrGePlane> planeOfFlat(const ZrDbEntity& object)
{
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    const bool isFlat =
        normalOfFlat(object) && object.getPlane(plane, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar;
    return isFlat ? std::optional(plane) : std::nullopt;
}

std::optional<ZrGePlane> slopeOf(const ZrDbEntity& object)
{
    const std::optional<ZrGePlane> plane = planeOfFlat(object);
    return plane && keepsSlope(plane->normal()) && !facesUser(plane->normal()) ? plane : std::nullopt;
}
