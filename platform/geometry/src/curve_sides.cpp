#include "geometry/src/curve_sides.h"

#include "geometry/composite.h"
#include "geometry/nurbs.h"
#include "geometry/offset.h"
#include "geometry/src/spans.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{

using Curve = std::unique_ptr<ZrGeCurve3d>;

bool isStraight(const zr::Span& span)
{
    const ZrGePoint3d start = span.poles.front().point();
    const ZrGeVector3d way = span.poles.back().point() - start;
    const double length = way.length(), bow = 1e-7 * length;
    return length > 0 && std::ranges::all_of(span.poles, [&](const zr::Span::Pole& pole) {
               const ZrGeVector3d step = pole.point() - start;
               const double along = step.dotProduct(way) / length;
               return along >= -bow && along <= length + bow &&
                      step.crossProduct(way).length() <= bow * length;
           });
}

bool isCorner(const zr::Span& before, const zr::Span& after)
{
    constexpr double littleBent = 1e-6; // radians
    const ZrGeVector3d in = before.derivative(1), out = after.derivative(0);
    const double lengths = in.length() * out.length();
    return lengths > 0 && (in.dotProduct(out) < 0 || in.crossProduct(out).length() > littleBent * lengths);
}

Curve sideOf(const ZrGeNurbCurve3d& spline, const std::vector<zr::Span>& spans, std::size_t first,
             std::size_t end)
{
    if (end - first == 1 && isStraight(spans[first]))
        return std::make_unique<ZrGeLineSeg3d>(spans[first].at(0), spans[first].at(1));
    auto side = std::make_unique<ZrGeNurbCurve3d>(spline);
    side->setInterval({spans[first].from, spans[end - 1].to});
    return side;
}

} // namespace

std::vector<Curve> zr::sidesOf(const ZrGeCurve3d& curve)
{
    std::vector<Curve> sides;
    for (Curve& piece : piecesOf(curve)) {
        const auto* const spline = dynamic_cast<const ZrGeNurbCurve3d*>(piece.get());
        const auto spans = spline ? spline->spans() : std::vector<zr::Span>();
        std::size_t first = 0;
        for (std::size_t i = 1; i < spans.size(); ++i) {
            const zr::Span &before = spans[i - 1], &after = spans[i];
            if (!isStraight(before) && !isStraight(after) && !isCorner(before, after))
                continue;
            sides.emplace_back(sideOf(*spline, spans, first, i));
            first = i;
        }
        sides.push_back(first == 0 ? std::move(piece) : sideOf(*spline, spans, first, spans.size()));
    }
    return sides;
}

static ZrGeVector3d directionAt(const ZrGeCurve3d& curve, double place)
{
    return curve.derivative(place, 1).normal(ZrGeTol());
}

// From the way on which it came to the one on which it goes, both seen from the tip.
static double angleBetweenWays(const ZrGeCurve3d& before, const ZrGeCurve3d& after,
                               const ZrGeVector3d& normal)
{
    constexpr double farthest = 1. / 4, nearest = farthest / 4096, // of the shorter one
        clear = 1e-3;                                              // radians
    const ZrGePoint3d tip = before.endPoint();
    const double end = before.interval().upperBound(), start = after.interval().lowerBound(),
                 length = std::min(before.length(), after.length());
    double angle = 0;
    for (double share = nearest; share <= farthest && std::fabs(angle) < clear; share *= 4) {
        const ZrGeVector3d in = before.evalPoint(before.paramAtLength(end, share * length, false)) - tip,
                           out = after.evalPoint(after.paramAtLength(start, share * length)) - tip;
        angle = std::atan2(in.crossProduct(out).dotProduct(normal), in.dotProduct(out));
    }
    return angle;
}

double zr::turnBetween(const ZrGeCurve3d& before, const ZrGeCurve3d& after, const ZrGeVector3d& normal)
{
    using std::numbers::pi;
    constexpr double nearlyBack = pi - 1e-3;
    const ZrGeVector3d in = directionAt(before, before.interval().upperBound()),
                       out = directionAt(after, after.interval().lowerBound());
    const double turn = std::atan2(in.crossProduct(out).dotProduct(normal), in.dotProduct(out));
    if (std::fabs(turn) < nearlyBack)
        return turn;
    const bool isLeft = angleBetweenWays(before, after, normal) < 0;
    return isLeft == (turn > 0) ? turn : turn - std::copysign(2 * pi, turn);
}

// Positive to the left of the curve at that place.
static double across(const ZrGeCurve3d& curve, double place, const ZrGePoint3d& point,
                     const ZrGeVector3d& normal)
{
    return (point - curve.evalPoint(place)).dotProduct(normal.crossProduct(directionAt(curve, place)));
}

double signedDistance(const ZrGeCurve3d& curve, const ZrGePoint3d& point, const ZrGeVector3d& normal)
{
    constexpr double atEnd = 1e-6, straight = 1e-4; // of the length; radians
    const std::vector<Curve> sides = zr::sidesOf(curve);
    const std::size_t count = sides.size();
    std::vector<double> places(count), distances(count);
    for (std::size_t i = 0; i < count; ++i)
        distances[i] = sides[i]->closestPointTo(point, places[i]).distanceTo(point);
    const auto nearest = static_cast<std::size_t>(std::ranges::min_element(distances) - distances.begin());
    const ZrGeCurve3d& side = *sides[nearest];
    const ZrGePoint3d closest = side.evalPoint(places[nearest]);
    const double beside = across(side, places[nearest], point, normal);
    const auto isThere = [&](const ZrGePoint3d& place) {
        return place.distanceTo(closest) <= atEnd * side.length();
    };
    if (!side.interval().isBounded() || !(isThere(side.startPoint()) || isThere(side.endPoint())))
        return beside;
    // The point lies outside of each corner there. Where an outline touches itself it has several, and the
    // least bent one is what the point sees.
    double least = INFINITY;
    for (std::size_t i = 0; i < count; ++i) {
        const ZrGeCurve3d& next = *sides[(i + 1) % count];
        if (!isThere(sides[i]->endPoint()) || !isThere(next.startPoint()))
            continue;
        if (const double turn = zr::turnBetween(*sides[i], next, normal); std::fabs(turn) < std::fabs(least))
            least = turn;
    }
    return std::isfinite(least) && std::fabs(least) > straight ? std::copysign(distances[nearest], -least)
                                                               : beside;
}
