#include "geometry/area.h"

#include "geometry/composite.h"
#include "geometry/intersect.h"
#include "geometry/src/spans.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

namespace zr
{

double signedArea(const std::vector<ZrGePoint2d>& polygon)
{
    double sum = 0;
    for (std::size_t i = 1; i + 1 < polygon.size(); ++i)
        sum += (polygon[i] - polygon[0]).crossProduct(polygon[i + 1] - polygon[0]);
    return sum / 2;
}

bool contains(const std::vector<ZrGePoint2d>& polygon, ZrGePoint2d p)
{
    bool inside = false;
    for (std::size_t i = 0, j = polygon.size() - 1; i < polygon.size(); j = i++) {
        const auto &a = polygon[i], &b = polygon[j];
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y))
            inside = !inside;
    }
    return inside;
}

bool isOnEdge(const std::vector<ZrGePoint2d>& polygon, ZrGePoint2d p, double width)
{
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const ZrGePoint2d from = polygon[i];
        const ZrGeVector2d edge = polygon[(i + 1) % polygon.size()] - from, to = p - from;
        const double along = edge.lengthSqrd() > 0 ? to.dotProduct(edge) / edge.lengthSqrd() : 0;
        if (p.distanceTo(from + edge * std::clamp(along, 0.0, 1.0)) <= width)
            return true;
    }
    return false;
}

bool doCross(ZrGePoint2d a, ZrGePoint2d b, ZrGePoint2d c, ZrGePoint2d d)
{
    const ZrGeVector2d first = b - a, second = d - c;
    return first.crossProduct(c - a) * first.crossProduct(d - a) < 0 &&
           second.crossProduct(a - c) * second.crossProduct(b - c) < 0;
}

bool isSimple(const std::vector<ZrGePoint2d>& polygon)
{
    // Edges sorted by their left ends: only those that overlap in x are compared.
    struct Edge {
        ZrGePoint2d p, q;
        std::size_t index;
    };
    const auto n = polygon.size();
    std::vector<Edge> edges;
    for (std::size_t i = 0; i < n; ++i) {
        auto p = polygon[i], q = polygon[(i + 1) % n];
        edges.push_back(p.x <= q.x ? Edge{p, q, i} : Edge{q, p, i});
    }
    std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) { return a.p.x < b.p.x; });
    const auto sideOf = [](const Edge& edge, ZrGePoint2d r) {
        return (edge.q - edge.p).crossProduct(r - edge.p);
    };
    for (std::size_t i = 0; i < n; ++i)
        for (std::size_t j = i + 1; j < n && edges[j].p.x <= edges[i].q.x; ++j) {
            const auto gap = edges[i].index > edges[j].index ? edges[i].index - edges[j].index
                                                             : edges[j].index - edges[i].index;
            if (gap == 1 || gap == n - 1)
                continue;
            const double a = sideOf(edges[i], edges[j].p), b = sideOf(edges[i], edges[j].q);
            const double c = sideOf(edges[j], edges[i].p), d = sideOf(edges[j], edges[i].q);
            if (a * b <= 0 && c * d <= 0 &&
                std::max(std::min(edges[i].p.y, edges[i].q.y), std::min(edges[j].p.y, edges[j].q.y)) <=
                    std::min(std::max(edges[i].p.y, edges[i].q.y), std::max(edges[j].p.y, edges[j].q.y)))
                return false;
        }
    return true;
}

bool areColinear(const std::vector<ZrGePoint3d>& points, const ZrGeTol& tol)
{
    if (points.empty())
        return true;
    auto farthest = points[0];
    for (const auto& p : points)
        if (p.distanceTo(points[0]) > farthest.distanceTo(points[0]))
            farthest = p;
    const ZrGeLine3d line(points[0], farthest);
    return std::all_of(points.begin(), points.end(), [&](const ZrGePoint3d& p) { return line.isOn(p, tol); });
}

} // namespace zr

namespace
{

struct Interval {
    double from, to;
};
using Loop = std::vector<Interval>;

struct Passing {
    double t;
    int crossing;
};

// Each crossing is passed twice. In the order of travel.
std::vector<Passing> passingsOf(const ZrGeCurve3d& curve)
{
    std::vector<Passing> passings;
    int crossings = 0;
    for (const auto& [first, second] : selfCrossings(curve)) {
        passings.push_back({first, crossings});
        passings.push_back({second, crossings++});
    }
    std::sort(passings.begin(), passings.end(), [](const Passing& a, const Passing& b) { return a.t < b.t; });
    return passings;
}

// Coming to a crossing for the second time closes a loop, which is taken out; what stays goes on as if it had
// never been there. The loops don't cross each other any more.
std::vector<Loop> loopsOf(const ZrGeCurve3d& curve)
{
    std::vector<Loop> loops;
    Loop open;
    std::map<int, std::size_t> opened; // where in the open loop a crossing was passed first
    double last = curve.interval().lowerBound();
    for (const auto& passing : passingsOf(curve)) {
        open.push_back({last, passing.t});
        last = passing.t;
        const auto found = opened.find(passing.crossing);
        if (found == opened.end()) {
            opened[passing.crossing] = open.size();
            continue;
        }
        const auto begin = open.begin() + static_cast<std::ptrdiff_t>(std::min(found->second, open.size()));
        loops.emplace_back(begin, open.end());
        open.erase(begin, open.end());
        std::erase_if(opened, [&](const auto& other) { return other.second > open.size(); });
    }
    open.push_back({last, curve.interval().upperBound()});
    loops.push_back(std::move(open));
    return loops;
}

double areaOf(const ZrGeCurve3d& curve, const ZrGePlane& plane, const Loop& loop)
{
    // About one point for the whole loop, so that its chords cancel.
    const auto origin = curve.evalPoint(loop.front().from).convert2d(plane);
    double sum = 0;
    for (const auto& part : loop) {
        const auto from = curve.evalPoint(part.from).convert2d(plane),
                   to = curve.evalPoint(part.to).convert2d(plane);
        sum += curve.area(part.from, part.to, plane) + (from - origin).crossProduct(to - origin) / 2;
    }
    return sum;
}

std::vector<ZrGePoint3d> pointsOf(const ZrGeCurve3d& curve, const Loop& loop, double tolerance)
{
    std::vector<ZrGePoint3d> all;
    for (const auto& part : loop) {
        ZrArray<ZrGePoint3d> points;
        ZrArray<double> params;
        curve.getSamplePoints(part.from, part.to, tolerance, points, params);
        for (int i = 0; i + 1 < points.length(); ++i)
            all.push_back(points[i]);
    }
    return all;
}

struct Region {
    Loop loop;
    double area;
    std::vector<ZrGePoint2d> outline;
};

// Loops that lie inside others are no further area.
std::vector<Region> regionsOf(const ZrGeCurve3d& curve, const ZrGePlane& plane)
{
    const double size = curve.orthoBoundBlock().maxPoint().distanceTo(curve.orthoBoundBlock().minPoint());
    std::vector<Region> all;
    for (auto& loop : loopsOf(curve)) {
        Region region{std::move(loop), 0, {}};
        region.area = std::fabs(areaOf(curve, plane, region.loop));
        for (const auto& p : pointsOf(curve, region.loop, 1e-4 * size))
            region.outline.push_back(p.convert2d(plane));
        if (region.area > 1e-14 * size * size && region.outline.size() > 2)
            all.push_back(std::move(region));
    }
    std::sort(all.begin(), all.end(), [](const Region& a, const Region& b) { return a.area > b.area; });
    std::vector<Region> outer;
    for (auto& region : all) {
        const auto& o = region.outline;
        const auto middle = o[0] + (o[1] - o[0]) / 2;
        const bool isInside = std::any_of(outer.begin(), outer.end(), [&](const Region& other) {
            return zr::contains(other.outline, middle);
        });
        if (!isInside)
            outer.push_back(std::move(region));
    }
    return outer;
}

} // namespace

double ZrSelfIntersectingCrvAreaCalculation::area() const
{
    ZrGePlane plane;
    if (!m_curve.isPlanar(plane))
        return 0;
    double sum = 0;
    for (const auto& region : regionsOf(m_curve, plane))
        sum += region.area;
    return sum;
}

namespace
{

class ClosedCurve
{
public:
    explicit ClosedCurve(const ZrGeCurve3d& curve) : m_curve(&curve)
    {
        if (curve.isClosed())
            return;
        m_made.append(std::unique_ptr<ZrGeCurve3d>(curve.copy()));
        m_made.append(std::make_unique<ZrGeLineSeg3d>(curve.endPoint(), curve.startPoint()));
        m_curve = &m_made;
    }
    ClosedCurve(const ClosedCurve&) = delete;
    ClosedCurve& operator=(const ClosedCurve&) = delete;

    const ZrGeCurve3d& get() const { return *m_curve; }

    // It goes over to the other side there, between the two directions of the other passing.
    bool crossesAt(const SelfCrossing& crossing, const ZrGePlane& plane) const
    {
        const double from = directionAt(crossing.first, false, plane);
        const auto turn = [&](double direction) {
            return std::fmod(direction - from + 4 * std::numbers::pi, 2 * std::numbers::pi);
        };
        constexpr double same = 1e-6;
        const double to = turn(directionAt(crossing.first, true, plane)),
                     a = turn(directionAt(crossing.second, false, plane)),
                     b = turn(directionAt(crossing.second, true, plane));
        const auto isBetween = [&](double angle) { return angle > same && angle < to - same; };
        const auto isBeyond = [&](double angle) {
            return angle > to + same && angle < 2 * std::numbers::pi - same;
        };
        return (isBetween(a) && isBeyond(b)) || (isBetween(b) && isBeyond(a));
    }

private:
    // Of the way that leads on from a place, or back.
    double directionAt(double place, bool isOn, const ZrGePlane& plane) const
    {
        const ZrGeInterval range = m_curve->interval();
        const double step = 1e-4 * range.length() / static_cast<double>(m_curve->keptSpans()->size());
        double near = isOn ? place + step : place - step;
        if (near > range.upperBound())
            near -= range.length();
        if (near < range.lowerBound())
            near += range.length();
        const ZrGeVector2d way = (m_curve->evalPoint(near) - m_curve->evalPoint(place)).convert2d(plane);
        return std::atan2(way.y, way.x);
    }

    const ZrGeCurve3d* m_curve;
    ZrGeCompositeCurve3d m_made;
};

bool crossesItself(const ClosedCurve& closed, const ZrGePlane& plane)
{
    return std::ranges::any_of(selfCrossings(closed.get()),
                               [&](const SelfCrossing& each) { return closed.crossesAt(each, plane); });
}

} // namespace

bool zr::crossesItself(const ZrGeCurve3d& curve, const ZrGePlane& plane)
{
    return ::crossesItself(ClosedCurve(curve), plane);
}

double zr::enclosedArea(const ZrGeCurve3d& curve, const ZrGePlane& plane)
{
    if (curve.type() == ZrGe::kCircArc3d) {
        const double radius = static_cast<const ZrGeCircArc3d&>(curve).radius(),
                     turn = curve.interval().length();
        return radius * radius * (turn - std::sin(turn)) / 2;
    }
    const ClosedCurve closed(curve);
    if (::crossesItself(closed, plane))
        return ZrSelfIntersectingCrvAreaCalculation(closed.get()).area();
    return std::fabs(curve.area(curve.interval().lowerBound(), curve.interval().upperBound(), plane));
}

bool ZrSelfIntersectingCrvAreaCalculation::polygonize(
    const std::function<double(const ZrGePoint3d&)>& deviation, std::vector<ZrGePoint3d>& points,
    std::vector<int>& loopCounts) const
{
    ZrGePlane plane;
    if (!m_curve.isPlanar(plane))
        return false;
    points.clear();
    loopCounts.clear();
    for (const auto& region : regionsOf(m_curve, plane)) {
        const auto outline =
            pointsOf(m_curve, region.loop, deviation(m_curve.evalPoint(region.loop.front().from)));
        points.insert(points.end(), outline.begin(), outline.end());
        loopCounts.push_back(static_cast<int>(outline.size()));
    }
    return !loopCounts.empty();
}
