/*
 * The geometry shared by lines, rays and segments, each a point and a direction whose length is
 * the unit of the parameter. Subclasses differ by their interval, to which results are clamped or
 * against which they are tested. Meetings come from approach(), which treats both as endless,
 * after which isWithin() checks the ends. Tolerances are distances that grow with the coordinates,
 * and they are divided by the direction's length wherever a parameter is compared.
 */
#include "geometry/curves3d.h"
#include "geometry/src/spans.h"

#include <algorithm>
#include <cmath>

namespace
{

double largest(const ZrGePoint3d& p)
{
    return std::max({std::fabs(p.x), std::fabs(p.y), std::fabs(p.z)});
}

// How far its direction may be off: far from the origin the ends that it leads between have fewer digits.
double roundingOfWay(const ZrGeLinearEnt3d& line)
{
    ZrGeTol digits;
    // Leaves the size of the coordinates as what decides, without the usual point tolerance.
    digits.setEqualPoint(0);
    // Dividing by the length makes it an angle: an end that is off by 0.001 turns a direction of
    // length 1000 by a millionth, and a short one by more.
    return digits.computed(largest(line.pointOnLine())) / line.givenDirection().length();
}

// Else parallels of a surveyed plan would meet a world away, and those that lie on each other anywhere.
double sameWay(const ZrGeLinearEnt3d& a, const ZrGeLinearEnt3d& b, const ZrGeTol& tol)
{
    return std::max(tol.equalVector(), roundingOfWay(a) + roundingOfWay(b));
}

// Parameters where two lines are nearest to each other; false when they are parallel.
bool approach(const ZrGeLinearEnt3d& a, const ZrGeLinearEnt3d& b, double& s, double& t, const ZrGeTol& tol)
{
    const auto &u = a.givenDirection(), &v = b.givenDirection();
    const auto normal = u.crossProduct(v), between = b.pointOnLine() - a.pointOnLine();
    const double squared = normal.lengthSqrd();
    // The length of the cross product is both lengths times the sine of the angle. Put this way
    // round, the test also turns away a direction without length.
    if (!(std::sqrt(squared) > sameWay(a, b, tol) * u.length() * v.length()))
        return false;
    // For the x axis and a line through (3,-2,0) along y, the normal is (0,0,1) and s becomes 3;
    // from there t is 2.
    s = between.crossProduct(v).dotProduct(normal) / squared;
    // Under that point, so that nearly parallel lines don't part where both numbers are rounded.
    t = (a.evalPoint(s) - b.pointOnLine()).dotProduct(v) / v.lengthSqrd();
    return true;
}

// A little over the ends still counts: distance, not parameter, decides.
bool isWithin(const ZrGeLinearEnt3d& line, double t, double allowed)
{
    const auto range = line.interval();
    // With 0.01 allowed and a direction of length 10, the parameter may go over by 0.001.
    const double slack = allowed / line.givenDirection().length();
    return t >= range.lowerBound() - slack && t <= range.upperBound() + slack;
}

} // namespace

void ZrGeLinearEnt3d::getLine(ZrGeLine3d& line) const
{
    line = ZrGeLine3d(m_point, m_direction);
}

// On false the point is left as it was, here and in the overload for planes.
bool ZrGeLinearEnt3d::intersectWith(const ZrGeLinearEnt3d& line, ZrGePoint3d& point, const ZrGeTol& tol) const
{
    double s = 0, t = 0;
    if (!approach(*this, line, s, t, tol))
        return false;
    const auto here = evalPoint(s);
    const double allowed = tol.computed(std::max({largest(here), largest(m_point), largest(line.m_point)}));
    // Skew lines fail the first test: their nearest places are too far apart.
    if (here.distanceTo(line.evalPoint(t)) > allowed || !isWithin(*this, s, allowed) ||
        !isWithin(line, t, allowed))
        return false;
    point = here;
    return true;
}

bool ZrGeLinearEnt3d::intersectWith(const ZrGePlane& plane, ZrGePoint3d& point, const ZrGeTol& tol) const
{
    ZrGePoint3d meeting;
    if (!plane.intersectLine(m_point, m_direction, meeting, tol))
        return false;
    // The plane was met by the endless line, so the place is turned back into a parameter to check
    // it against the ends.
    const double t = (meeting - m_point).dotProduct(m_direction) / m_direction.lengthSqrd();
    if (!isWithin(*this, t, tol.computed(largest(meeting))))
        return false;
    point = meeting;
    return true;
}

bool ZrGeLinearEnt3d::projIntersectWith(const ZrGeLinearEnt3d& line, const ZrGeVector3d& direction,
                                        ZrGePoint3d& onThis, ZrGePoint3d& onLine, const ZrGeTol& tol) const
{
    const auto axis = direction.normal(ZrGeTol());
    // Takes away the part along the axis. Equal steps stay equal steps, so s and t found on the
    // flat lines hold for the real ones as well.
    const auto flat = [&](const ZrGeVector3d& v) { return v - axis * v.dotProduct(axis); };
    const ZrGeLine3d a(m_point, flat(m_direction));
    // Moved into the plane of a, so that the flat lines really meet unless they are parallel; that
    // is why no distance is tested here.
    const ZrGeLine3d b(m_point + flat(line.m_point - m_point), flat(line.m_direction));
    double s = 0, t = 0;
    if (!approach(a, b, s, t, tol))
        return false;
    const double allowed = tol.computed(std::max(largest(m_point), largest(line.m_point)));
    if (!isWithin(*this, s, allowed) || !isWithin(line, t, allowed))
        return false;
    // Both are seen at the same place but may differ along the axis.
    onThis = evalPoint(s);
    onLine = line.evalPoint(t);
    return true;
}

bool ZrGeLinearEnt3d::overlap(const ZrGeLinearEnt3d& line, ZrGeLineSeg3d& part, const ZrGeTol& tol) const
{
    if (!isColinearTo(line, tol))
        return false;
    const double squared = m_direction.lengthSqrd();
    // Everything is measured in parameters of this line, also the ends of the other.
    const auto place = [&](const ZrGePoint3d& p) { return (p - m_point).dotProduct(m_direction) / squared; };
    const auto own = interval(), range = line.interval();
    const bool sameWay = m_direction.dotProduct(line.m_direction) > 0;
    // An open end becomes an infinity, whose sign depends on whether both run the same way.
    double from = range.isBoundedBelow() ? place(line.evalPoint(range.lowerBound()))
                  : sameWay              ? -HUGE_VAL
                                         : HUGE_VAL;
    double to = range.isBoundedAbove() ? place(line.evalPoint(range.upperBound()))
                : sameWay              ? HUGE_VAL
                                       : -HUGE_VAL;
    // The other line may run against this one. On a unit direction from 0 to 4, one from 6 to 2
    // becomes 2 to 6 and is cut to 2 to 4.
    if (from > to)
        std::swap(from, to);
    from = std::max(from, own.lowerBound());
    to = std::min(to, own.upperBound());
    // No segment can hold an endless common part, and lines that just touch end to end share none.
    if (!std::isfinite(from) || !std::isfinite(to) ||
        !((to - from) * m_direction.length() > tol.computed(largest(m_point))))
        return false;
    part = ZrGeLineSeg3d(evalPoint(from), evalPoint(to));
    return true;
}

bool ZrGeLinearEnt3d::isParallelTo(const ZrGeLinearEnt3d& line, const ZrGeTol& tol) const
{
    ZrGeTol allowed = tol;
    // Uses the same limit as approach(), so that lines refused there as parallel are parallel here
    // too.
    allowed.setEqualVector(sameWay(*this, line, tol));
    return m_direction.isParallelTo(line.m_direction, allowed);
}

bool ZrGeLinearEnt3d::isParallelTo(const ZrGePlane& plane, const ZrGeTol& tol) const
{
    return m_direction.isPerpendicularTo(plane.normal(), tol);
}

bool ZrGeLinearEnt3d::isPerpendicularTo(const ZrGeLinearEnt3d& line, const ZrGeTol& tol) const
{
    return m_direction.isPerpendicularTo(line.m_direction, tol);
}

bool ZrGeLinearEnt3d::isColinearTo(const ZrGeLinearEnt3d& line, const ZrGeTol& tol) const
{
    // Tested against the endless line, since the other's point may lie beyond the ends of this
    // one.
    return isParallelTo(line, tol) && ZrGeLine3d(m_point, m_direction).isOn(line.m_point, tol);
}

ZrGeCurve3d& ZrGeLinearEnt3d::transformBy(const ZrGeMatrix3d& m)
{
    m_point = m * m_point;
    // Not brought back to its former length, so each point keeps its parameter through the
    // transformation.
    m_direction = m * m_direction;
    return *this;
}

ZrGeCurve3d* ZrGeLinearEnt3d::extendedCopy() const
{
    // The caller owns the copy. Its parameters are those of this one.
    return new ZrGeLine3d(m_point, m_direction);
}

ZrGePoint3d ZrGeLinearEnt3d::closestPointTo(const ZrGePoint3d& p, double& t) const
{
    const double squared = m_direction.lengthSqrd();
    const auto range = interval();
    // Without a length the start stands for everything.
    t = squared > 0 ? (p - m_point).dotProduct(m_direction) / squared : 0;
    t = std::clamp(t, range.lowerBound(), range.upperBound());
    return evalPoint(t);
}

// Exact also on one that has no ends.
ZrGePoint3d ZrGeLinearEnt3d::projClosestPointTo(const ZrGePoint3d& p, const ZrGeVector3d& direction) const
{
    const ZrGeVector3d axis = direction.normal(ZrGeTol());
    const ZrGeVector3d seen = m_direction - axis * m_direction.dotProduct(axis);
    constexpr double standsUpright = 1e-9; // seen as a point
    // Seen from this direction all its points coincide, and dividing by the seen length would give
    // noise. The nearest in space is taken then.
    if (seen.length() <= standsUpright * m_direction.length())
        return closestPointTo(p);
    const auto range = interval();
    return evalPoint(std::clamp((p - m_point).dotProduct(seen) / seen.lengthSqrd(), range.lowerBound(),
                                range.upperBound()));
}

double ZrGeLinearEnt3d::length(double from, double to) const
{
    return std::fabs(to - from) * m_direction.length();
}

double ZrGeLinearEnt3d::paramAtLength(double from, double wanted, bool forward) const
{
    const double size = m_direction.length();
    // A line without length can't be walked along, so the parameter stays. Past an end it stops
    // there.
    const double step = size > 0 ? wanted / size : 0;
    const auto range = interval();
    return std::clamp(forward ? from + step : from - step, range.lowerBound(), range.upperBound());
}

bool ZrGeLinearEnt3d::isPlanar(ZrGePlane& plane, const ZrGeTol&) const
{
    // Of all planes through the line the one whose normal the rule for axes gives.
    const auto normal = m_direction.perpVector();
    // Without a direction there is no perpendicular, and the z axis steps in.
    plane = ZrGePlane(m_point, normal.lengthSqrd() > 0 ? normal : ZrGeVector3d::kZAxis);
    return true;
}

bool ZrGeLinearEnt3d::isLinear(ZrGeLine3d& line, const ZrGeTol&) const
{
    getLine(line);
    return true;
}

ZrGeBoundBlock3d ZrGeLinearEnt3d::orthoBoundBlock() const
{
    const auto range = interval();
    ZrGeBoundBlock3d box(m_point, m_point);
    for (const double end : {range.lowerBound(), range.upperBound()}) {
        if (std::isfinite(end)) {
            box.extend(evalPoint(end));
            continue;
        }
        // Coordinates in which the line doesn't move keep their value, because zero times infinity
        // is no number. A ray from (2,3,4) along x gets a far corner at (infinity,3,4).
        ZrGePoint3d far = m_point;
        for (int i = 0; i < 3; ++i)
            if (m_direction[i] != 0)
                far[i] = end * m_direction[i];
        box.extend(far);
    }
    return box;
}

ZrGeCurve3d* ZrGeLinearEnt3d::project(const ZrGePlane& plane, const ZrGeVector3d& direction) const
{
    // The caller has to expect null here.
    if (m_direction.isParallelTo(direction))
        return nullptr; // seen end on
    return ZrGeCurve3d::project(plane, direction);
}

// Endless ones as far as drawings reach.
std::vector<zr::Span> ZrGeLinearEnt3d::spans() const
{
    // Counts in parameters: a direction of length 2 reaches 2e12 units.
    constexpr double reach = 1e12;
    const auto range = interval();
    const double from = std::max(range.lowerBound(), -reach), to = std::min(range.upperBound(), reach);
    const auto p = evalPoint(from), q = evalPoint(to);
    return {{{{p.x, p.y, p.z, 1}, {q.x, q.y, q.z, 1}}, from, to}};
}

ZrGeCurve3d& ZrGeLine3d::reverse()
{
    m_direction.negate();
    return *this;
}

ZrGeCurve3d& ZrGeRay3d::reverse()
{
    m_direction.negate();
    return *this;
}

bool ZrGeRay3d::setInterval(const ZrGeInterval& range)
{
    // A ray has to stay endless, and its new start may not lie before the old one. The turned
    // comparison also refuses what is no number.
    if (range.isBoundedAbove() || !(range.lowerBound() >= 0))
        return false;
    // The new start gets parameter 0, so what was at 3 after a cut at 3 is now at 0.
    m_point = evalPoint(range.lowerBound());
    return true;
}

ZrGeCurve3d& ZrGeLineSeg3d::reverse()
{
    // First to the old end, then round: after the negation this step would lead to the wrong side.
    m_point += m_direction;
    m_direction.negate();
    return *this;
}

bool ZrGeLineSeg3d::setInterval(const ZrGeInterval& range)
{
    // Both ends must lie on the segment and in order. Parameters then run anew from the new start:
    // cut to 0.2-0.5, a segment from 0 to 10 goes from 2 to 5.
    if (!interval().contains(range.lowerBound()) || !interval().contains(range.upperBound()) ||
        range.length() < 0)
        return false;
    *this = ZrGeLineSeg3d(evalPoint(range.lowerBound()), evalPoint(range.upperBound()));
    return true;
}
