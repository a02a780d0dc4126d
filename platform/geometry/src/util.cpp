/*
 * Fits lines and planes to points, finds fillet arcs and common tangents between two curves,
 * estimates a start direction from points, and reads or rebuilds the axes of an ellipse. Both
 * curve solvers gather candidates, from meeting parallel curves or from Newton searches, and hand
 * them to one object that remembers the smallest change from the caller's parameters. Results go
 * out through reference arguments, with a bool where there may be none. On false, these arguments
 * keep what the caller had in them.
 */
#include "geometry/util.h"

#include "geometry/area.h"
#include "geometry/intersect.h"
#include "geometry/offset.h"

#include <cmath>
#include <memory>
#include <vector>

bool (*ZrGeUtil::gBreakFunc)() = nullptr;

namespace
{

ZrGePoint3d farthestFrom(const ZrGePoint3d& from, const ZrArray<ZrGePoint3d>& points)
{
    auto farthest = from;
    for (const auto& p : points)
        if (p.distanceTo(from) > farthest.distanceTo(from))
            farthest = p;
    return farthest;
}

// Of several solutions the one that moves the touching points least, as parts of the curves.
class Nearest
{
public:
    // The starting parameters are copied here, so the callers may overwrite t1 and t2 with a
    // better solution while later candidates are still measured from the original places.
    Nearest(const ZrGeCurve3d& curve1, const ZrGeCurve3d& curve2, double t1, double t2)
        : m_places{t1, t2}, m_scales{scaleOf(curve1), scaleOf(curve2)}
    {
    }

    bool take(double t1, double t2)
    {
        const double change =
            std::fabs(t1 - m_places[0]) * m_scales[0] + std::fabs(t2 - m_places[1]) * m_scales[1];
        // Strictly less: of two equally near solutions the first one stays, and a change that is
        // not a number is never taken.
        const bool isNearer = change < m_least;
        if (isNearer)
            m_least = change;
        return isNearer;
    }
    bool hasAny() const { return m_least < HUGE_VAL; }

private:
    static double scaleOf(const ZrGeCurve3d& curve)
    {
        // Changes count as fractions of the parameter range, so curves with different ranges weigh
        // the same: a step of 5 in a range of 100 adds 0.05, as does 0.5 in a range of 10. An
        // unbounded curve has no length to divide by and counts its raw parameter.
        const auto range = curve.interval();
        return range.isBounded() ? 1 / range.length() : 1;
    }
    double m_places[2], m_scales[2], m_least = HUGE_VAL;
};

// Where the join of both points is along the first curve and along the second: zero for a common tangent.
struct TangentSearch {
    const ZrGeCurve3d& curve1;
    const ZrGeCurve3d& curve2;
    const ZrGeVector3d normal;

    double miss(const ZrGeCurve3d& curve, double t, const ZrGeVector3d& join) const
    {
        // The tangent has length 1, so this is the join's length times the sine of the angle
        // between them, signed by the normal. It does not depend on how fast the curve's parameter
        // runs.
        return curve.derivative(t, 1).normal(ZrGeTol()).crossProduct(join).dotProduct(normal);
    }
    // Newton's method; the slopes by small steps.
    bool solve(double& t1, double& t2) const
    {
        constexpr int mostSteps = 30;
        const auto range1 = curve1.interval(), range2 = curve2.interval();
        for (int i = 0; i < mostSteps; ++i) {
            const auto join = curve2.evalPoint(t2) - curve1.evalPoint(t1);
            const double f = miss(curve1, t1, join), g = miss(curve2, t2, join);
            // The limit grows with the join because the misses do. Where the curves touch or
            // cross, the join vanishes and both misses are zero without any tangent, hence the
            // least length. The ranges are checked at the end alone, so steps on the way may leave
            // them.
            if (std::fabs(f) + std::fabs(g) < 1e-12 * (1 + join.length()))
                return join.length() > 1e-9 && range1.contains(t1) && range2.contains(t2);
            constexpr double step = 1e-6;
            const auto join1 = curve2.evalPoint(t2) - curve1.evalPoint(t1 + step);
            const auto join2 = curve2.evalPoint(t2 + step) - curve1.evalPoint(t1);
            // Each miss depends on both parameters, since moving either point also turns the join.
            // That gives four slopes, and the step solves two linear equations by Cramer's rule.
            const double f1 = (miss(curve1, t1 + step, join1) - f) / step,
                         f2 = (miss(curve1, t1, join2) - f) / step;
            const double g1 = (miss(curve2, t2, join1) - g) / step,
                         g2 = (miss(curve2, t2 + step, join2) - g) / step;
            const double det = f1 * g2 - f2 * g1;
            // Written as a negation so that a determinant that is not a number ends the search
            // too, like one that is practically zero.
            if (!(std::fabs(det) > 1e-300))
                return false;
            t1 -= (f * g2 - g * f2) / det;
            t2 -= (g * f1 - f * g1) / det;
            if (!std::isfinite(t1) || !std::isfinite(t2))
                return false;
        }
        return false;
    }
};

// Slope at the first place of the polynomial through all points: divided differences.
ZrGeVector3d startTangent(std::vector<ZrGePoint3d> points)
{
    // Distances along the chords serve as parameters, so unevenly spaced points don't distort the
    // slope.
    std::vector<double> places{0};
    for (std::size_t i = 1; i < points.size(); ++i)
        places.push_back(places.back() + points[i].distanceTo(points[i - 1]));
    std::vector<ZrGeVector3d> differences;
    for (const auto& p : points)
        differences.push_back(p.asVector());
    ZrGeVector3d slope;
    double factor = 1; // product of (first place - place) over the places before
    // The differences are overwritten in place: after each round the first one belongs to the
    // points from 0 to order. For (0,0), (1,0), (1,1) the places are 0, 1, 2; the first round adds
    // (1,0), the second (-0.5,0.5) times -1, which gives (1.5,-0.5).
    for (std::size_t order = 1; order < points.size(); ++order) {
        for (std::size_t i = 0; i + order < points.size(); ++i) {
            const double reach = places[i + order] - places[i];
            // Neighbouring points that coincide would mean dividing by zero; the plain chord
            // between the first two points is the answer then.
            if (!(reach > 0))
                return points[1] - points[0];
            differences[i] = (differences[i + 1] - differences[i]) / reach;
        }
        slope += differences[0] * factor;
        factor *= places[0] - places[order];
    }
    return slope;
}

} // namespace

bool ZrGeUtil::getLineFromPoints(const ZrArray<ZrGePoint3d>& points, ZrGeLine3d& line, const ZrGeTol& tol)
{
    if (points.length() < 2)
        return false;
    // The farthest point gives the longest base from the first one, so small errors in the points
    // turn the line least. If even that one equals the first, the points have no direction.
    const auto end = farthestFrom(points[0], points);
    if (end.isEqualTo(points[0], tol) || !zr::areColinear({points.begin(), points.end()}, tol))
        return false;
    line = {points[0], end};
    return true;
}

bool ZrGeUtil::getPlaneFromPoints(const ZrArray<ZrGePoint3d>& points, ZrGePlane& plane, const ZrGeTol& tol)
{
    if (points.length() < 3)
        return false;
    const auto end = farthestFrom(points[0], points);
    const ZrGeLine3d axis(points[0], end);
    // Starts on the axis, at distance zero, so any point beside it wins. If none does, the points
    // are on one line and fix no plane.
    auto widest = end;
    for (const auto& p : points)
        if (axis.distanceTo(p) > axis.distanceTo(widest))
            widest = p;
    if (end.isEqualTo(points[0], tol) || axis.isOn(widest, tol))
        return false;
    const ZrGePlane found(end, points[0], widest);
    // Three points made the plane; the others still have to lie in it.
    for (const auto& p : points)
        if (!found.isOn(p, tol))
            return false;
    plane = found;
    return true;
}

// Its centre lies where the curves at that distance meet, on one side or the other of each.
bool ZrGeUtil::filletCurves(const ZrGeCurve3d& curve1, const ZrGeCurve3d& curve2, double radius,
                            const ZrGeVector3d& normal, double& t1, double& t2, ZrGeCircArc3d& arc)
{
    if (!(radius > 0) || !(normal.length() > 0))
        return false;
    Nearest nearest(curve1, curve2, t1, t2);
    ZrGePoint3d centre;
    // Each curve has two sides, so there are four pairs of parallels. A side without a parallel
    // curve, perhaps because the radius is too large for it, is passed over and the others still
    // count.
    for (const double side1 : {radius, -radius})
        for (const double side2 : {radius, -radius}) {
            const auto along1 = parallelCurve(curve1, side1, normal),
                       along2 = parallelCurve(curve2, side2, normal);
            if (!along1 || !along2)
                continue;
            const ZrGeCurveCurveInt3d meeting(*along1, *along2);
            for (int i = 0; i < meeting.numIntPoints(); ++i) {
                double place1 = 0, place2 = 0;
                // Places on the parallels are used directly as places on the curves, so this
                // relies on parallelCurve keeping the parameters.
                meeting.getIntParams(i, place1, place2);
                if (nearest.take(place1, place2)) {
                    t1 = place1;
                    t2 = place2;
                    centre = meeting.intPoint(i);
                }
            }
        }
    if (!nearest.hasAny())
        return false;
    const auto from = curve1.evalPoint(t1) - centre, to = curve2.evalPoint(t2) - centre;
    const auto turn = from.crossProduct(to);
    // The angle below lies between 0 and pi, so the axis has to point the way that turns from the
    // first touching point to the second. From (1,0) to (0,-1) with the normal up, the axis flips
    // down and the angle is a quarter turn.
    const auto axis = turn.dotProduct(normal) < 0 ? -normal : normal; // the short way round
    arc = {centre, axis, from, radius, 0, std::atan2(turn.length(), from.dotProduct(to))};
    return true;
}

bool ZrGeUtil::tangentToCurves(const ZrGeCurve3d& curve1, const ZrGeCurve3d& curve2, double& t1, double& t2,
                               ZrGeLineSeg3d& line)
{
    constexpr int starts = 12;
    ZrGePlane plane;
    const auto range1 = curve1.interval(), range2 = curve2.interval();
    if (!range1.isBounded() || !range2.isBounded() || !curve1.isCoplanarWith(curve2, plane))
        return false;
    const TangentSearch search{curve1, curve2, plane.normal()};
    Nearest nearest(curve1, curve2, t1, t2);
    for (int i = 0; i < starts; ++i)
        for (int j = 0; j < starts; ++j) {
            // Newton's method finds the solution near its start, and two curves can have several
            // tangents. So it starts from the middles of 12 by 12 equal parts: in a range from 0
            // to 12 at 0.5, 1.5 and so on to 11.5.
            double place1 = range1.lowerBound() + (i + 0.5) * range1.length() / starts;
            double place2 = range2.lowerBound() + (j + 0.5) * range2.length() / starts;
            if (search.solve(place1, place2) && nearest.take(place1, place2))
                line = {curve1.evalPoint(t1 = place1), curve2.evalPoint(t2 = place2)};
        }
    return nearest.hasAny();
}

void ZrDbGeUtils::calculateEndTangent(const ZrGePoint3d& p0, const ZrGePoint3d& p1, const ZrGePoint3d& p2,
                                      ZrGeVector3d& tangent)
{
    tangent = startTangent({p0, p1, p2});
}

void ZrDbGeUtils::calculateEndTangent(const ZrGePoint3d& p0, const ZrGePoint3d& p1, const ZrGePoint3d& p2,
                                      const ZrGePoint3d& p3, ZrGeVector3d& tangent)
{
    tangent = startTangent({p0, p1, p2, p3});
}

void ZrDbGeUtils::getEllipseDefnPts(const ZrGeEllipArc3d& ellipse, ZrArray<ZrGePoint3d>& points)
{
    const auto major = ellipse.majorAxis() * ellipse.majorRadius(),
               minor = ellipse.minorAxis() * ellipse.minorRadius();
    // Both ends of the major axis come first, then both of the minor one.
    points = {ellipse.center() + major, ellipse.center() - major, ellipse.center() + minor,
              ellipse.center() - minor};
}

void ZrDbGeUtils::setMajorAxis(ZrGeEllipArc3d& ellipse, const ZrGeVector3d& axis)
{
    // An axis without length has no direction; the ellipse stays as it is.
    if (!(axis.length() > 0))
        return;
    const auto major = axis.normal(ZrGeTol());
    ellipse = {ellipse.center(),
               major,
               ellipse.normal().crossProduct(major),
               axis.length(),
               ellipse.minorRadius(),
               ellipse.startAng(),
               ellipse.endAng()};
}
