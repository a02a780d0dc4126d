/*
 * Compares, measures and turns vectors and points in two and three dimensions. The tests for
 * parallel and perpendicular first bring copies of both vectors to unit length, so that the
 * tolerance bounds a sine or a cosine whatever the lengths are. Turning in space goes through
 * rotation matrices, and flat coordinates come from the axes of a plane.
 */
#include "geometry/points.h"

#include "geometry/classic_vectors.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"

#include <cmath>

namespace
{

// Both as unit vectors; false when one of them has no direction.
template <class Vector> bool directions(Vector& u, Vector& v)
{
    // Both arguments are changed in place, so callers pass copies. A vector without direction
    // makes the tests for parallel and perpendicular both false.
    const double lengthU = u.length(), lengthV = v.length();
    if (!(lengthU > 0) || !(lengthV > 0))
        return false;
    u /= lengthU;
    v /= lengthV;
    return true;
}

} // namespace

ZrGeVector2d& ZrGeVector2d::normalize(const ZrGeTol& tol)
{
    const double size = length();
    // A vector no longer than the tolerance stays as it is, so the result isn't sure to have unit
    // length.
    return size > tol.equalVector() ? *this /= size : *this;
}

bool ZrGeVector2d::isUnitLength(const ZrGeTol& tol) const
{
    return std::fabs(length() - 1) <= tol.equalVector();
}

bool ZrGeVector2d::isParallelTo(ZrGeVector2d v, const ZrGeTol& tol) const
{
    auto u = *this;
    return directions(u, v) && std::fabs(u.crossProduct(v)) <= tol.equalVector();
}

bool ZrGeVector2d::isCodirectionalTo(ZrGeVector2d v, const ZrGeTol& tol) const
{
    // Opposite vectors count as parallel; the sign of the dot product sorts them out.
    return isParallelTo(v, tol) && dotProduct(v) > 0;
}

bool ZrGeVector2d::isPerpendicularTo(ZrGeVector2d v, const ZrGeTol& tol) const
{
    auto u = *this;
    return directions(u, v) && std::fabs(u.dotProduct(v)) <= tol.equalVector();
}

double ZrGeVector2d::angle() const
{
    return fixangle(std::atan2(y, x));
}
double ZrGeVector2d::angleTo(ZrGeVector2d v) const
{
    // Cross and dot product both grow with the two lengths, so nothing has to be normalized. From
    // (1, 0) to (0, 2) they are 2 and 0, a quarter turn.
    return fixangle(std::atan2(crossProduct(v), dotProduct(v)));
}

ZrGeVector2d& ZrGeVector2d::rotateBy(double angle)
{
    const double s = std::sin(angle), c = std::cos(angle);
    // Both new coordinates are computed from the old x and y before the assignment changes either.
    return *this = {c * x - s * y, s * x + c * y};
}

ZrGeVector3d& ZrGeVector3d::normalize(const ZrGeTol& tol)
{
    const double size = length();
    return size > tol.equalVector() ? *this /= size : *this;
}

bool ZrGeVector3d::isUnitLength(const ZrGeTol& tol) const
{
    return std::fabs(length() - 1) <= tol.equalVector();
}

bool ZrGeVector3d::isParallelTo(const ZrGeVector3d& other, const ZrGeTol& tol) const
{
    auto u = *this, v = other;
    return directions(u, v) && u.crossProduct(v).length() <= tol.equalVector();
}

bool ZrGeVector3d::isCodirectionalTo(const ZrGeVector3d& v, const ZrGeTol& tol) const
{
    return isParallelTo(v, tol) && dotProduct(v) > 0;
}

bool ZrGeVector3d::isPerpendicularTo(const ZrGeVector3d& other, const ZrGeTol& tol) const
{
    auto u = *this, v = other;
    return directions(u, v) && std::fabs(u.dotProduct(v)) <= tol.equalVector();
}

// Every function that needs the axes of a plane calls this one, so that all agree to the last bit:
// stored arc angles are counted from this X axis. Near the Z axis it comes from Y, elsewhere from Z.
ZrGeVector3d ZrGeVector3d::perpVector() const
{
    constexpr double nearZ = 1.0 / 64;
    constexpr double alreadyUnit = 4 * 0x1p-52;

    const double squared = lengthSqrd();
    if (!(squared > 0))
        return {};
    const auto n = std::fabs(squared - 1) <= alreadyUnit ? *this : *this / std::sqrt(squared);
    // For (0, 0, 1) this gives the X axis, for (1, 0, 0) the Y axis. The switch keeps the cross
    // product at least about 1/64 long, so the division below is never by zero.
    const auto x =
        std::fabs(n.x) < nearZ && std::fabs(n.y) < nearZ ? kYAxis.crossProduct(n) : kZAxis.crossProduct(n);
    return x / x.length();
}

double ZrGeVector3d::angleTo(const ZrGeVector3d& v) const
{
    // The result lies between 0 and pi. Unlike an arc cosine, this stays exact for vectors that
    // are almost parallel.
    return std::atan2(crossProduct(v).length(), dotProduct(v));
}

double ZrGeVector3d::angleTo(const ZrGeVector3d& v, const ZrGeVector3d& reference) const
{
    const double a = angleTo(v);
    // The angle counts as negative when the turn from this vector to the other runs clockwise as
    // seen against the reference.
    return fixangle(crossProduct(v).dotProduct(reference) < 0 ? -a : a);
}

double ZrGeVector3d::angleOnPlane(const ZrGePlane& plane) const
{
    return convert2d(plane).angle();
}

ZrGeMatrix3d ZrGeVector3d::rotateTo(const ZrGeVector3d& v) const
{
    const auto axis = crossProduct(v);
    // Parallel vectors leave no axis to turn about. Opposite ones need a half turn about any
    // perpendicular, and for equal directions the angle is zero, so the axis doesn't matter.
    const auto any = axis.length() > 1e-12 * length() * v.length() ? axis : perpVector();
    return ZrGeMatrix3d::rotation(angleTo(v), any);
}

ZrGeVector3d& ZrGeVector3d::rotateBy(double angle, const ZrGeVector3d& axis)
{
    return transformBy(ZrGeMatrix3d::rotation(angle, axis));
}

ZrGeVector2d ZrGeVector3d::convert2d(const ZrGePlane& plane) const
{
    return {dotProduct(plane.xAxis()), dotProduct(plane.yAxis())};
}

ZrGePoint2d& ZrGePoint2d::rotateBy(double angle, ZrGePoint2d centre)
{
    return *this = centre + (*this - centre).rotateBy(angle);
}

ZrGePoint2d& ZrGePoint2d::rotateBy(double angle)
{
    return rotateBy(angle, kOrigin);
}

ZrGePoint3d& ZrGePoint3d::rotateBy(double angle, const ZrGeVector3d& axis, const ZrGePoint3d& centre)
{
    return transformBy(ZrGeMatrix3d::rotation(angle, axis, centre));
}

ZrGePoint2d ZrGePoint3d::convert2d(const ZrGePlane& plane) const
{
    // Coordinates count from the plane's own point, and the height above the plane is dropped.
    const auto v = (*this - plane.pointOnPlane()).convert2d(plane);
    return {v.x, v.y};
}

ZrGePoint3d ZrGePoint3d::orthoProject(const ZrGePlane& plane) const
{
    return plane.closestPointTo(*this);
}

ZrGePoint3d ZrGePoint3d::project(const ZrGePlane& plane, const ZrGeVector3d& direction) const
{
    // When the direction runs along the plane, intersectLine() leaves its result alone, so the
    // point comes back unmoved.
    ZrGePoint3d foot = *this;
    plane.intersectLine(*this, direction, foot);
    return foot;
}
