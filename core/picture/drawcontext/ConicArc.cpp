/*
 * Works on arcs of ellipses given by a centre, two vectors and a range of angles in radians: the
 * point at an angle is centre + u * cos + v * sin. The two vectors needn't be perpendicular.
 * Lengths need the true axes, so length() goes through alongAxes() before it hands over to
 * esmart(). box() and partsIn() take each coordinate alone instead, where the sum is a single
 * cosine wave.
 */
#include "drawcontext/private/ConicArc.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/classic_vectors.h"
#include "geometry/curves3d.h"
#include "viewports/view_scale.h"

namespace
{
constexpr double fullTurn = 2 * std::numbers::pi;
} // namespace

// The sweep may be negative, but the arc runs upwards: start 1 and sweep -0.5 give 0.5 to 1. A
// turn or more becomes exactly one turn from start.
ConicArc ConicArc::over(const ZrGePoint3d& centre, const ZrGeVector3d& u, const ZrGeVector3d& v, double start,
                        double sweep)
{
    if (std::abs(sweep) >= fullTurn)
        return {centre, u, v, start, start + fullTurn};
    return {centre, u, v, std::min(start, start + sweep), std::max(start, start + sweep)};
}

ZrGePoint3d ConicArc::at(double angle) const
{
    return centre + u * std::cos(angle) + v * std::sin(angle);
}

bool ConicArc::isWhole() const
{
    // Start plus a turn, less start, can round to slightly below a turn.
    constexpr double tolerance = 1e-6;
    return sweep() > fullTurn - tolerance;
}

double ConicArc::radius() const
{
    return std::max(u.length(), v.length());
}

double ConicArc::length(double from, double to) const
{
    const ConicArc arc = alongAxes();
    // The new vectors count their angles from another place, so from and to move along with start.
    const double shift = arc.start - start;
    return esmart(arc.u.length(), arc.v.length(), from + shift, to + shift);
}

// The end mustn't lie before the start.
double esmart(double a, double b, double start, double end)
{
    constexpr double tolerance = 1e-12;
    if (std::abs(a - b) <= tolerance * a)
        return a * (end - start);
    const ZrGeEllipArc3d ellipse({}, ZrGeVector3d::kXAxis, ZrGeVector3d::kYAxis, a, b);
    double length = std::floor((end - start) / fullTurn) * ellipse.length(0, fullTurn);
    // What is left after whole turns is measured in pieces that stop at a full turn: 6 to 7
    // becomes 6 to 6.283 and 0 to 0.717.
    for (double from = fixangle(start), left = std::fmod(end - start, fullTurn); left > tolerance; from = 0) {
        const double to = std::min(from + left, fullTurn);
        length += ellipse.length(from, to);
        left -= to - from;
    }
    return length;
}

std::pair<ZrGePoint3d, ZrGePoint3d> ConicArc::box() const
{
    if (sweep() >= fullTurn) { // so are nearly all of the thousands in a plan, in each of its views
        // A coordinate u * cos + v * sin swings by hypot(u, v) about the centre: 3 and 4 reach 5.
        const ZrGeVector3d reach(std::hypot(u.x, v.x), std::hypot(u.y, v.y), std::hypot(u.z, v.z));
        return {centre - reach, centre + reach};
    }
    const ZrGePoint3d first = at(start), last = at(end);
    std::pair<ZrGePoint3d, ZrGePoint3d> box;
    for (int axis = 0; axis < 3; ++axis) {
        double &low = box.first[axis], &high = box.second[axis];
        low = std::min(first[axis], last[axis]);
        high = std::max(first[axis], last[axis]);
        // The ends bound the arc unless it passes a turning point. A unit half circle from 0 ends
        // at y = 0 twice, but passes its highest y at pi / 2, so high becomes 1.
        const double reach = std::hypot(u[axis], v[axis]), highest = std::atan2(v[axis], u[axis]);
        if (fixangle(highest - start) <= sweep())
            high = centre[axis] + reach;
        if (fixangle(highest + std::numbers::pi - start) <= sweep())
            low = centre[axis] - reach;
    }
    return box;
}

ConicArc ConicArc::alongAxes() const
{
    // At this angle the two new vectors are perpendicular. Taking it off start and end keeps each
    // point where it was.
    const double turn = std::atan2(2 * u.dotProduct(v), u.lengthSqrd() - v.lengthSqrd()) / 2;
    const double c = std::cos(turn), s = std::sin(turn);
    return {centre, u * c + v * s, v * c - u * s, start - turn, end - turn};
}

std::vector<std::pair<double, double>> ConicArc::partsIn(const DisplayRect& rectangle) const
{
    std::vector<double> cuts{start, end};
    const auto cut = [&](int axis, double border) {
        const double share = (border - centre[axis]) / std::hypot(u[axis], v[axis]);
        // Written as a negation so that NaN, from a coordinate that never changes, is turned away
        // too.
        if (!(std::abs(share) <= 1))
            return;
        // The border is crossed equally far on both sides of the highest point: x = 0.5 on a unit
        // circle gives pi / 3 either way.
        const double highest = std::atan2(v[axis], u[axis]), aside = std::acos(share);
        for (const double angle : {highest - aside, highest + aside})
            if (const double place = start + fixangle(angle - start); place < end)
                cuts.push_back(place);
    };
    cut(0, rectangle.xMin);
    cut(0, rectangle.xMax);
    cut(1, rectangle.yMin);
    cut(1, rectangle.yMax);
    std::sort(cuts.begin(), cuts.end());

    std::vector<std::pair<double, double>> parts;
    for (std::size_t i = 1; i < cuts.size(); ++i) {
        // No border is crossed between neighbouring cuts, so the middle answers for the whole
        // piece.
        const ZrGePoint3d middle = at((cuts[i - 1] + cuts[i]) / 2);
        if (!rectangle.contains({middle.x, middle.y, middle.x, middle.y}))
            continue;
        // Cuts also arise where the arc meets a border's extension outside the rectangle or just
        // touches it; such pieces are joined again. The exact comparison holds because both values
        // come from the same cut.
        if (!parts.empty() && parts.back().second == cuts[i - 1])
            parts.back().second = cuts[i];
        else
            parts.emplace_back(cuts[i - 1], cuts[i]);
    }
    return parts;
}
