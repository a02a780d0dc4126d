/*
 * Keeps a spline's curve and its optional fit points in step while it is refitted, opened, closed
 * or made periodic. With fit points, closing, opening and making periodic change the fit and call
 * refit(); without them the control points are changed and evenSpline() builds a new curve.
 * makeNonPeriodic() and elevateOrder() change the curve directly and drop the fit, which would no
 * longer describe it.
 */
#include "database/ZrDbImpSpline.h"

#include <algorithm>
#include <optional>

using Status = Zorv::ErrorStatus;

// None: no curve goes through the points.
static std::optional<ZrGeNurbCurve3d> curveThrough(const ZrDbImpSpline::Fit& fit)
{
    std::vector<ZrGePoint3d> points; // equal neighbours say nothing
    for (const ZrGePoint3d& point : fit.points)
        if (points.empty() || !points.back().isEqualTo(point))
            points.push_back(point);
    // A periodic curve returns to its first point by itself, so a repeated one at the end is left
    // out.
    if (fit.periodic && points.size() > 1 && points.front().isEqualTo(points.back()))
        points.pop_back();
    ZrGeNurbCurve3d made;
    // Two points can't enclose a loop, so a periodic fit with just two is interpolated as an open
    // curve.
    if (points.size() < 2 ||
        !(fit.periodic && points.size() > 2
              ? made.interpolateClosed(points, fit.parameters)
              : made.interpolate(points, fit.parameters, fit.startTangent, fit.endTangent, fit.tolerance)))
        return {};
    // Interpolation settles the degree itself; a higher one asked for is reached by raising it
    // afterwards.
    if (fit.degree > made.degree())
        made.elevateDegree(fit.degree);
    return made;
}

Status ZrDbImpSpline::refit()
{
    // The old curve stays in place when no new one can be made.
    std::optional<ZrGeNurbCurve3d> made = curveThrough(fit);
    if (!made)
        return Zorv::eBadArgument;
    curve = std::move(*made);
    isNull = false;
    return Zorv::eOk;
}

bool ZrDbImpSpline::goesThroughFit() const
{
    constexpr double little = 1e-6; // of its length
    const std::optional<ZrGeNurbCurve3d> made = curveThrough(fit);
    const double allowed = little * curve.length();
    // Interpolates afresh and compares control points in order. A different number of them, or no
    // fit points, gives false.
    return made &&
           std::ranges::equal(made->points(), curve.points(), [=](const auto& one, const auto& other) {
               return one.distanceTo(other) <= allowed;
           });
}

bool ZrDbImpSpline::isC1Continuous() const
{
    if (curve.isPeriodic())
        return true;
    if (!curve.isC1())
        return false;
    const ZrGeInterval range = curve.interval();
    // At the seam of a closed curve only the directions are compared, not the speeds, and with a
    // loosened tolerance.
    return !curve.isClosed() || curve.derivative(range.lowerBound(), 1)
                                    .isCodirectionalTo(curve.derivative(range.upperBound(), 1), [] {
                                        ZrGeTol loose;
                                        loose.setEqualVector(1e-6);
                                        return loose;
                                    }());
}

ZrGeNurbCurve3d ZrDbImpSpline::evenSpline(int degree, std::vector<ZrGePoint3d> points,
                                          std::vector<double> weights, bool periodic)
{
    const int count = static_cast<int>(points.size());
    // A curve of degree n needs at least n + 1 control points, so few points lower the degree.
    degree = std::min(degree, count - 1);
    std::vector<double> knots;
    // A periodic curve gets one knot interval per point. Otherwise the end knots are repeated,
    // which makes the curve start and stop at its outer points: 5 points of degree 3 give 0 0 0 0
    // 1 2 2 2 2.
    if (periodic)
        for (int i = 0; i <= count; ++i)
            knots.push_back(i);
    else
        for (int i = 0; i < count + degree + 1; ++i)
            knots.push_back(std::clamp(i - degree, 0, count - degree));
    return {degree, ZrGeKnotVector(std::move(knots)), std::move(points), std::move(weights), periodic};
}

Status ZrDbImpSpline::makeClosed()
{
    if (curve.isPeriodic() || curve.isClosed())
        return Zorv::eOk;
    if (!fit.points.empty()) {
        fit.points.push_back(fit.points.front());
        // Without directions of its own it becomes as smooth there as elsewhere.
        fit.periodic = fit.startTangent.isZeroLength() && fit.endTangent.isZeroLength() && fit.tolerance == 0;
        return refit();
    }
    if (curve.points().size() < 3)
        return Zorv::eNotApplicable;
    std::vector<ZrGePoint3d> points = curve.points();
    std::vector<double> weights = curve.weights();
    // Repeating the first control point closes the curve. The even knots replace the old ones, so
    // its course may change elsewhere too. Empty weights mean that there are none to extend.
    points.push_back(points.front());
    if (!weights.empty())
        weights.push_back(weights.front());
    curve = evenSpline(curve.degree(), std::move(points), std::move(weights), false);
    return Zorv::eOk;
}

// The last piece goes.
Status ZrDbImpSpline::makeOpen()
{
    if (!curve.isPeriodic() && !curve.isClosed())
        return Zorv::eOk;
    if (!fit.points.empty()) {
        // If the first point is repeated, dropping the repetition removes the last piece. If not,
        // the closing piece came from the periodic flag alone and clearing that is enough. Three
        // points remain at least in either case.
        const bool repeats = fit.points.front().isEqualTo(fit.points.back());
        if (fit.points.size() < (repeats ? 4 : 3))
            return Zorv::eNotApplicable;
        fit.periodic = false;
        if (repeats)
            fit.points.pop_back();
        return refit();
    }
    // Comes before the points are read, so that the curve is one with explicit ends when its last
    // point is taken off.
    curve.makeNonPeriodic();
    std::vector<ZrGePoint3d> points = curve.points();
    std::vector<double> weights = curve.weights();
    if (points.size() < 4)
        return Zorv::eNotApplicable;
    points.pop_back();
    if (!weights.empty())
        weights.pop_back();
    curve = evenSpline(curve.degree(), std::move(points), std::move(weights), false);
    return Zorv::eOk;
}

Status ZrDbImpSpline::makePeriodic()
{
    if (curve.isPeriodic())
        return Zorv::eOk;
    if (!fit.points.empty()) {
        fit.periodic = true;
        return refit();
    }
    std::vector<ZrGePoint3d> points = curve.points();
    std::vector<double> weights = curve.weights();
    if (points.front().isEqualTo(points.back())) {
        points.pop_back();
        if (!weights.empty())
            weights.pop_back();
    }
    // A periodic curve needs more distinct points than its degree, counted after the repeated one
    // is gone.
    if (static_cast<int>(points.size()) <= curve.degree())
        return Zorv::eNotApplicable;
    curve = evenSpline(curve.degree(), std::move(points), std::move(weights), true);
    return Zorv::eOk;
}

Status ZrDbImpSpline::makeNonPeriodic()
{
    curve.makeNonPeriodic();
    fit = {};
    return Zorv::eOk;
}

Status ZrDbImpSpline::elevateOrder(int order)
{
    // The order is the degree plus one, so order 4 asks for degree 3. Lowering is refused.
    if (order - 1 < curve.degree() || order - 1 > ZrGeNurbCurve3d::highestDegree)
        return Zorv::eBadArgument;
    fit = {};
    return curve.elevateDegree(order - 1) ? Zorv::eOk : Zorv::eNotApplicable;
}
