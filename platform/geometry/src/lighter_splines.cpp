/*
 * Replaces splines by ones through fewer places and picks the places that shape a curve. Both work
 * by trial: a spline is laid through a few places, compared with the curve between them, and given
 * another place wherever it strays too far. lighterSpline() first splits at corners, lightens each
 * part and joins them again, falling back to the exact curve when a step fails. placesThatShape()
 * starts from the knots and refines for a limited number of rounds.
 */
#include "geometry/lighter_splines.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "geometry/src/spline_fitting.h"

namespace
{

std::vector<double> distinctKnots(const ZrGeNurbCurve3d& curve)
{
    std::vector<double> knots = curve.knots().values();
    // Knots are in order, so repeated ones are neighbours and each value stays once.
    knots.erase(std::ranges::unique(knots).begin(), knots.end());
    return knots;
}

// From a place beside the part of a curve between two parameters.
double distanceBetween(const ZrGeNurbCurve3d& curve, double from, double to, const ZrGePoint3d& place)
{
    const ZrGePoint3d start = curve.evalPoint(from), end = curve.evalPoint(to);
    const double before = start.distanceTo(place), after = end.distanceTo(place);
    // The first guess divides the part by the distances to its ends: 1 and 3 on a part from 0 to 8
    // give 2.
    double at = from + (to - from) * before / (before + after);
    // Each step goes along the tangent by what is still missing in that direction. The clamp keeps
    // it on this part, as another part of the curve may pass nearer to the place.
    for (int step = 0; step < 4; ++step) {
        const ZrGeVector3d way = curve.derivative(at, 1);
        at = std::clamp(at + (place - curve.evalPoint(at)).dotProduct(way) / way.dotProduct(way), from, to);
    }
    return curve.evalPoint(at).distanceTo(place);
}

// Enough of them for a smooth curve that goes through all.
std::vector<double> placesAlong(const ZrGeNurbCurve3d& curve)
{
    const std::vector<double> knots = distinctKnots(curve);
    // A curve of higher degree can bend more between two knots, so it gets quarter places: knots 0
    // and 1 give 0, 0.25, 0.5, 0.75 and 1.
    const int steps = curve.degree() > 3 ? 4 : 1;
    std::vector<double> places;
    for (std::size_t i = 0; i + 1 < knots.size(); ++i)
        for (int step = 0; step < steps; ++step)
            places.push_back(knots[i] + (knots[i + 1] - knots[i]) * step / steps);
    places.push_back(knots.back());
    return places;
}

// Through as few ends of its pieces as give the same curve.
ZrGeNurbCurve3d lighterPart(const ZrGeNurbCurve3d& exact, double allowed)
{
    constexpr std::size_t atFirst = 32;
    const std::vector<double> ends = placesAlong(exact);
    std::vector<ZrGePoint3d> places, between;
    // Entry i of between lies halfway from place i to place i + 1; the check below depends on this
    // shift.
    for (std::size_t i = 0; i < ends.size(); ++i) {
        places.push_back(exact.evalPoint(ends[i]));
        if (i > 0)
            between.push_back(exact.evalPoint((ends[i - 1] + ends[i]) / 2));
    }
    std::vector<std::size_t> chosen;
    // Starts with few but spread out: nine places have a stride of 9 / 4 + 1 = 3 and give 0, 3, 6
    // and then the last, 8. Long curves step by 32.
    for (std::size_t i = 0; i + 1 < places.size(); i += std::min(atFirst, places.size() / 4 + 1))
        chosen.push_back(i);
    chosen.push_back(places.size() - 1);
    // Once every place would be needed nothing is saved, and the exact curve is returned.
    for (ZrGeNurbCurve3d light; chosen.size() < places.size();) {
        std::vector<ZrGePoint3d> through;
        for (const std::size_t i : chosen)
            through.push_back(places[i]);
        // The directions at the ends are kept, so that parts still meet at the angle they had.
        if (!light.interpolate(through, SplineParameters::Chord, exact.derivative(ends.front(), 1),
                               exact.derivative(ends.back(), 1)))
            break;
        const std::vector<double> knots = distinctKnots(light);
        // Knot i has to belong to chosen place i, or the wrong stretches would be compared.
        if (knots.size() != chosen.size())
            break;
        std::vector<std::size_t> more{0};
        for (std::size_t i = 1; i < chosen.size(); ++i) {
            const std::size_t from = chosen[i - 1], to = chosen[i];
            const auto isOff = [&](const ZrGePoint3d& place) {
                // Turned round so that a distance that is no number counts as off.
                return !(distanceBetween(light, knots[i - 1], knots[i], place) <= allowed);
            };
            // Between chosen places 0 and 3 it tests the halfway places 0, 1 and 2, and if one is
            // off adds place 1.
            if (std::any_of(&between[from], &between[to - 1] + 1, isOff)) {
                // No place is left in between to add, so this curve can't be had any lighter.
                if (to == from + 1)
                    return exact;
                more.push_back((from + to) / 2);
            }
            more.push_back(to);
        }
        // Nothing was added, so every stretch is close enough.
        if (more.size() == chosen.size())
            return light;
        chosen = std::move(more);
    }
    return exact;
}

} // namespace

ZrGeNurbCurve3d zr::lighterSpline(const ZrGeCurve3d& curve, double closeness)
{
    constexpr double bend = 1e-3; // that a smooth curve can follow, in radians
    const ZrGeNurbCurve3d exact = ZrGeNurbCurve3d::fromCurve(curve);
    const double allowed = closeness * exact.length();
    // The corners, followed by the end of the curve. A single entry therefore means no corner, and
    // the curve needn't be cut.
    std::vector<double> ends = zr::cornersAlong(exact, bend);
    ends.push_back(exact.interval().upperBound());
    ZrGeNurbCurve3d whole;
    for (double from = exact.interval().lowerBound(); const double to : ends) {
        ZrGeNurbCurve3d part = exact;
        if (ends.size() > 1 && !part.setInterval({from, to}))
            return exact;
        // Each part is measured by the length of the whole curve, not by its own.
        part = lighterPart(part, allowed);
        if (from == exact.interval().lowerBound())
            whole = std::move(part);
        else if (!whole.join(part, allowed))
            return exact;
        from = to;
    }
    // Joining can use up what was saved, so the result counts only if it has fewer points.
    return whole.points().size() < exact.points().size() ? whole : exact;
}

namespace
{
// It leaves both ends as the curve does.
std::optional<ZrGeNurbCurve3d> smoothThrough(const std::vector<ZrGePoint3d>& places,
                                             const ZrGeNurbCurve3d& curve)
{
    const ZrGeInterval range = curve.interval();
    ZrGeNurbCurve3d made;
    // A periodic curve closes smoothly by itself and has no ends whose directions could be given.
    const bool isMade = curve.isPeriodic() ? made.interpolateClosed(places, SplineParameters::Chord)
                                           : made.interpolate(places, SplineParameters::Chord,
                                                              curve.derivative(range.lowerBound(), 1),
                                                              curve.derivative(range.upperBound(), 1));
    return isMade ? std::optional(std::move(made)) : std::nullopt;
}

// Both go through the ends of their parts. In the middle even ones meet by chance.
bool isNear(const ZrGeNurbCurve3d& curve, const ZrGeInterval& part, const ZrGeNurbCurve3d& other,
            const ZrGeInterval& otherPart, double allowed)
{
    constexpr double shares[] = {0.25, 0.5, 0.75};
    return std::ranges::all_of(shares, [&](double share) {
        const ZrGePoint3d place = curve.evalPoint(part.lowerBound() + share * part.length());
        return distanceBetween(other, otherPart.lowerBound(), otherPart.upperBound(), place) <= allowed;
    });
}
} // namespace

std::vector<ZrGePoint3d> zr::placesThatShape(const ZrGeNurbCurve3d& curve)
{
    constexpr double closeness = 1e-4; // to the length
    constexpr int mostRounds = 8;      // they don't end at a corner
    const double allowed = closeness * curve.length();
    const ZrGeInterval range = curve.interval();
    std::vector<double> ends = distinctKnots(curve);
    // A spline can have knots beyond its interval, where there is no curve to follow.
    std::erase_if(ends, [&](double knot) { return !range.contains(knot); });
    // A stretch is halved at most once a round, so eight rounds make no more than 256 pieces of
    // it.
    for (int round = 0;; ++round) {
        std::vector<ZrGePoint3d> places;
        for (const double end : ends)
            places.push_back(curve.evalPoint(end));
        const std::optional<ZrGeNurbCurve3d> through = smoothThrough(places, curve);
        const std::vector<double> knots = through ? distinctKnots(*through) : std::vector<double>();
        // A failed interpolation has no knots and ends here as well. The stretches of both curves
        // are compared by index, so their numbers must agree.
        if (knots.size() != ends.size() || round == mostRounds)
            return places;
        std::vector<double> more{ends.front()};
        for (std::size_t i = 1; i < ends.size(); ++i) {
            if (!isNear(curve, {ends[i - 1], ends[i]}, *through, {knots[i - 1], knots[i]}, allowed))
                more.push_back((ends[i - 1] + ends[i]) / 2);
            more.push_back(ends[i]);
        }
        // Every stretch was near enough, so these places suffice.
        if (more.size() == ends.size())
            return places;
        ends = std::move(more);
    }
}
