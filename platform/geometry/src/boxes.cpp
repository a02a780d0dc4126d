/*
 * Grows, transforms, compares and clips axis-parallel boxes, and keeps an interval with its own
 * tolerance. Boxes are held as a least and a greatest corner, and the 2d and 3d versions share the
 * helpers for swelling and containment. Borders belong to the box, so touching boxes are not
 * disjoint. Swelling and transforming leave an empty box as it is.
 */
#include "geometry/boxes.h"

#include "geometry/corners.h"
#include "geometry/curves3d.h"
#include "geometry/matrices.h"

#include <algorithm>
#include <cmath>

namespace
{

// A box that shrinks past its middle would turn inside out.
template <class Point> void swellSides(Point& min, Point& max, int dimensions, double distance)
{
    // Sides 0 and 4 with a distance of -3 would become 3 and 1; both stop at the middle, 2.
    for (int i = 0; i < dimensions; ++i) {
        const double middle = min[i] + (max[i] - min[i]) / 2;
        min[i] = distance < 0 && min[i] - distance > middle ? middle : min[i] - distance;
        max[i] = distance < 0 && max[i] + distance < middle ? middle : max[i] + distance;
    }
}

template <class Point> bool inside(const Point& min, const Point& max, const Point& p, int dimensions)
{
    // Written as a negation so that a coordinate that is not a number counts as outside.
    for (int i = 0; i < dimensions; ++i)
        if (!(p[i] >= min[i] && p[i] <= max[i]))
            return false;
    return true;
}

} // namespace

ZrGeInterval& ZrGeInterval::set(double lower, double upper)
{
    m_lower = lower;
    m_upper = upper;
    return *this;
}

// Uses the tolerance of this interval, not the other's. The test for plain equality is needed for
// infinite bounds, whose difference is not a number.
bool ZrGeInterval::isEqualTo(const ZrGeInterval& other) const
{
    const auto same = [this](double a, double b) { return a == b || std::fabs(a - b) <= m_tol; };
    return same(m_lower, other.m_lower) && same(m_upper, other.m_upper);
}

ZrGeBoundBlock3d& ZrGeBoundBlock3d::swell(double distance)
{
    if (!isEmpty())
        swellSides(m_min, m_max, 3, distance);
    return *this;
}

// The result is the box around the moved corners, so it can be larger than the moved box: a unit
// square turned by 45° gets sides of about 1.41. Turning it back does not restore the old size.
ZrGeBoundBlock3d& ZrGeBoundBlock3d::transformBy(const ZrGeMatrix3d& m)
{
    if (isEmpty())
        return *this;
    ZrGeBoundBlock3d image;
    for (const ZrGePoint3d& corner : zr::cornersOf(m_min, m_max))
        image.extend(m * corner);
    return *this = image;
}

void ZrGeBoundBlock3d::getMinMaxPoints(ZrGePoint3d& min, ZrGePoint3d& max) const
{
    min = m_min;
    max = m_max;
}

bool ZrGeBoundBlock3d::contains(const ZrGePoint3d& p) const
{
    return inside(m_min, m_max, p, 3);
}

bool ZrGeBoundBlock3d::isDisjoint(const ZrGeBoundBlock3d& block) const
{
    for (int i = 0; i < 3; ++i)
        if (!(m_min[i] <= block.m_max[i] && block.m_min[i] <= m_max[i]))
            return true;
    return false;
}

// Narrows the range that the caller passes in, counted in multiples of way, and may have changed
// it even when it returns false. From 0 with a step of 2, sides at 4 and 10 leave 2 to 5.
bool ZrGeBoundBlock3d::trim(const ZrGePoint3d& start, const ZrGeVector3d& way, double& from, double& to,
                            double tol) const
{
    for (int axis = 0; axis < 3; ++axis) {
        const double low = m_min[axis] - start[axis], high = m_max[axis] - start[axis];
        // Parallel to these two sides: dividing would give useless limits, so the start alone
        // decides whether the line can meet the box.
        if (std::abs(way[axis]) <= tol * way.length()) {
            if (low > tol || high < -tol)
                return false;
            continue;
        }
        // A negative direction meets the high side first, hence the inner min and max.
        from = std::max(from, std::min(low / way[axis], high / way[axis]));
        to = std::min(to, std::max(low / way[axis], high / way[axis]));
    }
    // A direction of length zero passes every axis without setting a limit; an end still infinite
    // is refused here.
    return from <= to + tol && std::isfinite(to);
}

bool ZrGeBoundBlock3d::trimLine(const ZrGeLine3d& line, ZrGeLineSeg3d& part, const ZrGeTol& tol) const
{
    // A line has no ends, so the box alone supplies both limits. The segment is not touched if the
    // line misses.
    double from = -HUGE_VAL, to = HUGE_VAL;
    const auto way = line.direction();
    if (isEmpty() || !trim(line.pointOnLine(), way, from, to, tol.equalPoint()))
        return false;
    part.set(line.pointOnLine() + way * from, line.pointOnLine() + way * to);
    return true;
}

ZrGeBoundBlock2d& ZrGeBoundBlock2d::set(ZrGePoint2d p, ZrGePoint2d q)
{
    *this = {};
    return extend(p).extend(q);
}

ZrGeBoundBlock2d& ZrGeBoundBlock2d::extend(ZrGePoint2d p)
{
    // Two separate tests, not an else: the first point put into an empty box has to set both
    // corners.
    for (int i = 0; i < 2; ++i) {
        if (p[i] < m_min[i])
            m_min[i] = p[i];
        if (p[i] > m_max[i])
            m_max[i] = p[i];
    }
    return *this;
}

ZrGeBoundBlock2d& ZrGeBoundBlock2d::swell(double distance)
{
    if (!isEmpty())
        swellSides(m_min, m_max, 2, distance);
    return *this;
}

void ZrGeBoundBlock2d::getMinMaxPoints(ZrGePoint2d& min, ZrGePoint2d& max) const
{
    min = m_min;
    max = m_max;
}

bool ZrGeBoundBlock2d::contains(ZrGePoint2d p) const
{
    return inside(m_min, m_max, p, 2);
}

bool ZrGeBoundBlock2d::isDisjoint(const ZrGeBoundBlock2d& block) const
{
    for (int i = 0; i < 2; ++i)
        if (!(m_min[i] <= block.m_max[i] && block.m_min[i] <= m_max[i]))
            return true;
    return false;
}
