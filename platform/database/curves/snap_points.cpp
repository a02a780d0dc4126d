/*
 * Finds the snap points of one curve for one mode and appends them to the caller's array. Chains
 * and polylines are first taken apart, piece by piece, by recursion; what remains goes to a
 * Snapper that lives only for that call. Ends, middles, centres and quadrants come straight from
 * the geometry. Perpendicular and tangent points of curves are parameters where a function of the
 * curve is zero, found by sampling for sign changes and then halving.
 */
#include "database/curves/snap_points.h"

#include <algorithm>
#include <cmath>

#include "geometry/composite.h"
#include "geometry/nurbs.h"

namespace
{

constexpr double quarterTurn = 1.57079632679489661923;

// Every place where the function changes its sign. Sampling is fine enough for a loop of a cubic piece. On a
// ring both ends are one place: rounding could part their signs, and a root between them would be lost.
template <class Function>
void roots(double from, double to, int steps, bool isRing, const Function& f, ZrArray<double>& found)
{
    const double first = f(from);
    double low = from, below = first;
    // A zero right on a sample is taken here or in the loop. The product with its neighbours is
    // then 0, not negative, so no step beside it reports the same root again.
    if (below == 0)
        found.append(low);
    for (int i = 1; i <= steps; ++i) {
        // On a ring the last sample reuses the first value. If that is 0, both ends are found, and
        // whereZero drops the second as the same point.
        const double high = from + (to - from) * i / steps, above = isRing && i == steps ? first : f(high);
        if (above == 0)
            found.append(high);
        else if (below * above < 0) {
            double a = low, b = high;
            // Each round halves the bracket and keeps the sign change between a and b. The limit
            // is relative to the size of the parameters; the count ends the loop where a root near
            // 0 makes that limit too small to reach.
            for (int n = 0; n < 60 && b - a > 1e-15 * (std::fabs(a) + std::fabs(b)); ++n) {
                const double middle = (a + b) / 2;
                (f(middle) * below > 0 ? a : b) = middle;
            }
            found.append((a + b) / 2);
        }
        low = high;
        below = above;
    }
}

class Snapper
{
public:
    Snapper(const ZrGeCurve3d& curve, ZrArray<ZrGePoint3d>& points)
        : m_curve(curve), m_range(curve.interval()), m_points(points)
    {
    }

    void ends() const
    {
        ZrGePoint3d point;
        // A closed spline still gives its start and end; other closed curves stop here.
        if (m_curve.isClosed() && m_curve.type() != ZrGe::kNurbCurve3d)
            return; // circles have none
        if (m_curve.hasStartPoint(point))
            m_points.append(point);
        if (m_curve.hasEndPoint(point))
            m_points.append(point);
    }

    void middle() const
    {
        // Half the length, not half the parameter range, which differ on ellipses and splines.
        // Without bounds there is no length to halve.
        if (m_range.isBounded() && !m_curve.isClosed())
            m_points.append(
                m_curve.evalPoint(m_curve.paramAtLength(m_range.lowerBound(), m_curve.length() / 2)));
    }

    void centre() const
    {
        if (m_curve.isKindOf(ZrGe::kLinearEnt3d))
            return;
        if (const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(&m_curve))
            m_points.append(arc->center());
        if (const auto* const arc = dynamic_cast<const ZrGeEllipArc3d*>(&m_curve))
            m_points.append(arc->center());
    }

    void quadrants() const
    {
        if (m_curve.type() != ZrGe::kCircArc3d && m_curve.type() != ZrGe::kEllipArc3d)
            return;
        const double start = m_range.lowerBound(), end = m_range.upperBound();
        // The first multiple of a quarter turn not before the start; the tolerance keeps one that
        // rounding put just below it. An arc from 1 to 4 starts at multiple 1 and gives 1.571 and
        // 3.142, while 4.712 is past its end.
        const double first = std::ceil(start / quarterTurn - 1e-9);
        for (int i = 0; i < 4; ++i) // counted: damaged arcs may begin where a quarter more is the same number
            if (const double angle = (first + i) * quarterTurn;
                angle <= end + 1e-9 && angle < start + 4 * quarterTurn - 1e-9)
                m_points.append(m_curve.evalPoint(angle));
    }

    // Feet of the perpendiculars from a point; on a line also beyond its ends.
    void perpendicular(const ZrGePoint3d& last) const
    {
        if (const auto* const line = dynamic_cast<const ZrGeLinearEnt3d*>(&m_curve)) {
            const ZrGeLine3d whole(line->pointOnLine(), line->givenDirection());
            m_points.append(whole.closestPointTo(last));
            return;
        }
        // The line from the last point meets the curve at a right angle where its dot product with
        // the derivative is 0.
        whereZero(
            [&](double t) { return (m_curve.evalPoint(t) - last).dotProduct(m_curve.derivative(t, 1)); });
    }

    void tangent(const ZrGePoint3d& last) const
    {
        ZrGePlane plane;
        // The sign test needs one fixed normal, so curves that are not planar give no tangent
        // points.
        if (m_curve.isKindOf(ZrGe::kLinearEnt3d) || !m_curve.isPlanar(plane, ZrGeContext::gTol))
            return;
        // Zero where the line from the last point runs along the derivative, seen along the
        // plane's normal; a height of that point above the plane does not matter.
        whereZero([&](double t) {
            return (m_curve.evalPoint(t) - last)
                .crossProduct(m_curve.derivative(t, 1))
                .dotProduct(plane.normal());
        });
    }

private:
    template <class Function> void whereZero(const Function& f) const
    {
        constexpr int stepsOfArc = 64, stepsOfSpan = 16;
        const auto* const spline = dynamic_cast<const ZrGeNurbCurve3d*>(&m_curve);
        // More knots can mean more bends, so sampling grows with them: 10 knots give 160 steps, 3
        // still give 64.
        const int steps = spline ? std::max(stepsOfArc, spline->knots().length() * stepsOfSpan) : stepsOfArc;
        const double start = m_range.lowerBound(), end = m_range.upperBound();
        // Closed is not enough: at a corner the derivatives of the two ends differ, so the
        // function may differ there too and both ends must be evaluated.
        const bool isRing = m_range.isBounded() && m_curve.isClosed() &&
                            m_curve.derivative(start, 1).isCodirectionalTo(m_curve.derivative(end, 1));
        ZrArray<double> found;
        roots(start, end, steps, isRing, f, found);
        // The array may already hold points of earlier pieces of a chain, so a place shared by two
        // pieces is added once.
        for (const double t : found)
            if (const ZrGePoint3d point = m_curve.evalPoint(t); !m_points.contains(point))
                m_points.append(point);
    }

    const ZrGeCurve3d& m_curve;
    ZrGeInterval m_range;
    ZrArray<ZrGePoint3d>& m_points;
};

} // namespace

void zr::snapPoints(const ZrGeCurve3d& curve, int mode, const ZrGePoint3d& pick, const ZrGePoint3d& last,
                    ZrArray<ZrGePoint3d>& points)
{
    // Asked of the whole curve before it is taken apart, as each piece would add a nearest point
    // of its own.
    if (mode == SnapNearest) {
        points.append(curve.closestPointTo(pick));
        return;
    }
    const bool isLine = curve.isKindOf(ZrGe::kLinearEnt3d); // nearly always: casts would take the most time
    if (const auto* const chain = isLine ? nullptr : dynamic_cast<const ZrGeCompositeCurve3d*>(&curve)) {
        for (int i = 0; i < chain->numCurves(); ++i)
            snapPoints(chain->curveAt(i), mode, pick, last, points);
        return;
    }
    if (const auto* const chain = isLine ? nullptr : dynamic_cast<const ZrGePolyline3d*>(&curve)) {
        for (int i = 0; i + 1 < chain->numFitPoints(); ++i)
            snapPoints(ZrGeLineSeg3d(chain->fitPointAt(i), chain->fitPointAt(i + 1)), mode, pick, last,
                       points);
        return;
    }
    const Snapper snapper(curve, points);
    switch (mode) {
    case SnapEnd: snapper.ends(); break;
    case SnapMiddle: snapper.middle(); break;
    case SnapCentre: snapper.centre(); break;
    case SnapQuadrant: snapper.quadrants(); break;
    case SnapPerpendicular: snapper.perpendicular(last); break;
    case SnapTangent: snapper.tangent(last); break;
    // Modes without a case, such as SnapNode, append nothing.
    default: break;
    }
}
