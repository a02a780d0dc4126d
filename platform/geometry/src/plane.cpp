/*
 * Holds a plane as a point, a normal and two axes in the plane, and derives distances, comparisons
 * and intersections from them. The constructors make the Y axis from the normal and the X axis,
 * and leave the default axes when the input gives no normal. The intersections write their results
 * only when they return true.
 */
#include "geometry/plane.h"

#include <algorithm>
#include <cmath>

const ZrGePlane ZrGePlane::kXYPlane;
const ZrGePlane ZrGePlane::kYZPlane({}, ZrGeVector3d::kYAxis, ZrGeVector3d::kZAxis);
const ZrGePlane ZrGePlane::kZXPlane({}, ZrGeVector3d::kZAxis, ZrGeVector3d::kXAxis);

ZrGePlane::ZrGePlane(const ZrGePoint3d& point, const ZrGeVector3d& normal) : m_origin(point)
{
    // Written as a negated comparison, the test turns away NaN as well as zero.
    const auto x = normal.perpVector();
    if (!(x.lengthSqrd() > 0))
        return; // a null normal leaves the XY plane through the point
    m_x = x;
    // A normal that is a unit vector up to rounding is kept bit for bit, so making a plane again
    // from its own normal changes nothing.
    m_normal = std::fabs(normal.lengthSqrd() - 1) <= 4 * 0x1p-52 ? normal : normal / normal.length();
    m_y = m_normal.crossProduct(m_x);
}

ZrGePlane::ZrGePlane(double a, double b, double c, double d) : ZrGePlane(ZrGePoint3d(), {a, b, c})
{
    // The origin becomes the foot of the perpendicular from (0, 0, 0) to ax + by + cz + d = 0. For
    // 0, 0, 2, -6 the square is 4 and the foot is (0, 0, 3).
    const double squared = a * a + b * b + c * c;
    if (squared > 0)
        m_origin = ZrGePoint3d() - ZrGeVector3d(a, b, c) * (d / squared);
}

ZrGePlane::ZrGePlane(const ZrGePoint3d& uPoint, const ZrGePoint3d& origin, const ZrGePoint3d& vPoint)
    : ZrGePlane(origin, uPoint - origin, vPoint - origin)
{
}

ZrGePlane::ZrGePlane(const ZrGePoint3d& origin, const ZrGeVector3d& u, const ZrGeVector3d& v)
    : m_origin(origin)
{
    const auto normal = u.crossProduct(v);
    if (!(normal.lengthSqrd() > 0))
        return;
    // X keeps the direction of u, while v only settles the tilt and the side of the normal. Y is
    // squared up, so it need not run along v.
    m_normal = normal / normal.length();
    m_x = u / u.length();
    m_y = m_normal.crossProduct(m_x);
}

void ZrGePlane::getCoordSystem(ZrGePoint3d& origin, ZrGeVector3d& x, ZrGeVector3d& y) const
{
    origin = m_origin;
    x = m_x;
    y = m_y;
}

ZrGePlane& ZrGePlane::reverseNormal()
{
    m_normal.negate();
    // Y turns with the normal to keep the axes right-handed; flat coordinates taken before the
    // call change the sign of their y.
    m_y.negate();
    return *this;
}

double ZrGePlane::distanceTo(const ZrGePoint3d& p) const
{
    return std::fabs(signedDistanceTo(p));
}

bool ZrGePlane::isOn(const ZrGePoint3d& p, const ZrGeTol& tol) const
{
    double largest = 0;
    for (int i = 0; i < 3; ++i)
        largest = std::max({largest, std::fabs(p[i]), std::fabs(m_origin[i])});
    return distanceTo(p) <= tol.computed(largest);
}

bool ZrGePlane::isParallelTo(const ZrGePlane& plane, const ZrGeTol& tol) const
{
    return m_normal.isParallelTo(plane.m_normal, tol);
}

bool ZrGePlane::isPerpendicularTo(const ZrGePlane& plane, const ZrGeTol& tol) const
{
    return m_normal.isPerpendicularTo(plane.m_normal, tol);
}

bool ZrGePlane::isCoplanarTo(const ZrGePlane& plane, const ZrGeTol& tol) const
{
    return isParallelTo(plane, tol) && isOn(plane.m_origin, tol);
}

bool ZrGePlane::intersectLine(const ZrGePoint3d& onLine, const ZrGeVector3d& along, ZrGePoint3d& point,
                              const ZrGeTol& tol) const
{
    const double slope = along.dotProduct(m_normal);
    // Scaling by the length makes this a bound on the sine of the angle between line and plane. A
    // null direction fails too, since 0 is not greater than 0.
    if (!(std::fabs(slope) > tol.equalVector() * along.length()))
        return false;
    point = onLine - along * (signedDistanceTo(onLine) / slope);
    return true;
}

bool ZrGePlane::intersectPlane(const ZrGePlane& plane, ZrGePoint3d& onLine, ZrGeVector3d& along,
                               const ZrGeTol& tol) const
{
    const auto direction = m_normal.crossProduct(plane.m_normal);
    if (!(direction.length() > tol.equalVector()))
        return false;
    // Down this plane, across the line that both share.
    ZrGePoint3d point;
    if (!plane.intersectLine(m_origin, direction.crossProduct(m_normal), point, tol))
        return false;
    onLine = point;
    along = direction / direction.length();
    return true;
}
