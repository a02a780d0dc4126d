/*
 * Lays a spline along a stroke, starting from few points and adding more where it strays. The
 * stroke is turned into world points without repeats, a curve fit proposes the first places, and
 * then each round builds a spline through the chosen points and measures it against the stroke,
 * until no stretch is beyond the tolerance. Places are indices into those points and have to stay
 * in ascending order, as each neighbouring pair bounds one stretch.
 */
#include "sketching/private/sketched_spline.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "database/local_points.h"
#include "database/ZrDbSpline.h"
#include "geometry/nurbs.h"
#include "sketching/ZrFitCurve.h"

namespace
{
using Points = std::vector<ZrGePoint3d>;
using Places = std::vector<std::size_t>; // among those points, upwards

Points inWorldOnce(const Stroke& stroke)
{
    Points points;
    for (const ZrGePoint3d& each : stroke)
        if (const ZrGePoint3d point = inWorld(LocalPoint::ofNumbers(each));
            points.empty() || !point.isEqualTo(points.back()))
            points.push_back(point);
    return points;
}

// Where pieces of another curve would end that fits them.
Places placesToBegin(const Stroke& stroke, const Points& points, double tolerance)
{
    Places places;
    auto from = points.begin();
    for (const ZrGePoint3d& each : ZrFitCurve(stroke, tolerance).fitCurve()) {
        const ZrGePoint3d wanted = inWorld(LocalPoint::ofNumbers(each));
        // The search goes on from behind the last match, so places ascend without repeats even
        // where the stroke crosses itself.
        from = std::find_if(from, points.end(), [&](const auto& point) { return point.isEqualTo(wanted); });
        if (from == points.end())
            break;
        places.push_back(static_cast<std::size_t>(from++ - points.begin()));
    }
    // With points A, B, C, B and a fit of A and B, the search stops at place 1; the last place has
    // to be 3, or the rest of the stroke would be lost.
    if (places.size() > 1 && points[places.back()].isEqualTo(points.back()))
        places.back() = points.size() - 1; // the stroke may have come there before
    return places;
}

std::unique_ptr<ZrDbSpline> splineThrough(const Points& points, const Places& places)
{
    constexpr int order = 4;
    ZrArray<ZrGePoint3d> chosen;
    for (const std::size_t place : places)
        chosen.append(points[place]);
    return std::make_unique<ZrDbSpline>(chosen, order, 0);
}

// The point between two chosen ones from which the curve between them strays most, if beyond the tolerance.
// It may miss a point, or swing out beside them.
std::optional<std::size_t> mostMissed(const Points& points, std::size_t from, std::size_t to,
                                      const Points& curve, double tolerance)
{
    const auto start = points.begin();
    const ZrGePolyline3d drawn(Points(start + static_cast<long>(from), start + static_cast<long>(to) + 1)),
        seen(curve);
    std::optional<std::size_t> worst;
    double most = tolerance;
    const auto compare = [&](double away, std::size_t place) {
        if (away <= most)
            return;
        most = away;
        // Only points strictly between the two ends are named, so a chosen point isn't chosen
        // again. This needs at least one point between them, which missedBy checks.
        worst = std::clamp(place, from + 1, to - 1);
    };
    for (std::size_t i = from + 1; i < to; ++i)
        compare(seen.distanceTo(points[i]), i);
    for (const ZrGePoint3d& each : curve) {
        double nearest = 0;
        const double away = drawn.closestPointTo(each, nearest).distanceTo(each);
        // The parameter on the polyline counts its points: 2.6 from place 10 on means place 13.
        compare(away, from + static_cast<std::size_t>(std::lround(nearest)));
    }
    return worst;
}

Points samplesOf(const ZrGeCurve3d& curve, double from, double to)
{
    constexpr int steps = 50;
    Points samples;
    for (int i = 0; i <= steps; ++i)
        samples.push_back(curve.evalPoint(from + (to - from) * i / steps));
    return samples;
}

Places missedBy(const ZrDbSpline& spline, const Points& points, const Places& places, double tolerance)
{
    std::vector<double> lengths{0}; // from point to point: the spline's parameters grow with them
    for (std::size_t i = 1; i < places.size(); ++i)
        lengths.push_back(lengths.back() + points[places[i - 1]].distanceTo(points[places[i]]));
    const ZrGeInterval range = spline.curve().interval();
    // Lengths are scaled to the spline's range: with lengths 0, 3, 5 and a range from 0 to 1, the
    // first stretch ends at 0.6.
    const double unit = range.length() / lengths.back();
    Places missed;
    for (std::size_t i = 1; i < places.size(); ++i)
        if (places[i] - places[i - 1] > 1) {
            const Points curve = samplesOf(spline.curve(), range.lowerBound() + lengths[i - 1] * unit,
                                           range.lowerBound() + lengths[i] * unit);
            if (const auto worst = mostMissed(points, places[i - 1], places[i], curve, tolerance))
                missed.push_back(*worst);
        }
    return missed;
}
} // namespace

std::unique_ptr<ZrDbSpline> splineAlong(const Stroke& stroke, double tolerance)
{
    const Points points = inWorldOnce(stroke);
    Places places = placesToBegin(stroke, points, tolerance);
    for (;;) {
        std::unique_ptr<ZrDbSpline> spline = splineThrough(points, places);
        if (spline->isNull())
            return nullptr;
        // The loop ends, because each round adds points that weren't chosen, and once all are
        // chosen no stretch has a point between its ends to measure.
        const Places missed = missedBy(*spline, points, places, tolerance);
        if (missed.empty())
            return spline;
        places.insert(places.end(), missed.begin(), missed.end());
        std::ranges::sort(places);
    }
}
