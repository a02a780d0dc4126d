/*
 * Works out areas and tests of polygons and of curves that may cross themselves. The polygon
 * functions stand on their own, and the later code for curves uses some of them. For a curve,
 * enclosedArea takes the cheapest way that holds: a formula for an arc, the swept area when
 * nothing meets, loops cut at corners when the curve only touches itself or meets at corners, and
 * otherwise a net of all its pieces. ClosedCurve and CorneredOutline prepare the curve for these
 * tests, and polygonize turns the outer rims from the same net into points.
 */
#include "geometry/area.h"

#include "geometry/composite.h"
#include "geometry/corner_loops.h"
#include "geometry/curve_net.h"
#include "geometry/intersect.h"
#include "geometry/matrices.h"
#include "geometry/src/spans.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>

namespace zr
{

// Adds up triangles that fan out from the first corner: positive when the corners run
// counter-clockwise, 0 for fewer than three. Measuring from a corner instead of the origin keeps
// digits for polygons far away. The unit square gives (1 + 1) / 2 = 1.
double signedArea(const std::vector<ZrGePoint2d>& polygon)
{
    double sum = 0;
    for (std::size_t i = 1; i + 1 < polygon.size(); ++i)
        sum += (polygon[i] - polygon[0]).crossProduct(polygon[i + 1] - polygon[0]);
    return sum / 2;
}

// Counts the edges to the right of the point: an odd number means inside. An edge takes part only
// if one end is above p.y and the other isn't, so a corner at that height isn't counted twice, and
// level edges, which would divide by 0, drop out.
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
        // The nearest place on the edge as a share of its length, held between its ends by the
        // clamp. An edge without length is treated as its first point.
        const double along = edge.lengthSqrd() > 0 ? to.dotProduct(edge) / edge.lengthSqrd() : 0;
        if (p.distanceTo(from + edge * std::clamp(along, 0.0, 1.0)) <= width)
            return true;
    }
    return false;
}

std::vector<std::vector<ZrGePoint2d>> partsOf(const std::vector<ZrGePoint2d>& convex,
                                              const std::vector<ZrGePoint2d>& other, bool areShared)
{
    using Outlines = std::vector<std::vector<ZrGePoint2d>>;
    // Lengths are judged against the size of the convex polygon, measured from its first corner to
    // one about opposite. It needs at least one corner.
    const double size = convex[0].distanceTo(convex[convex.size() / 2]), unseen = 1e-9 * size;
    const auto isInside = [&](ZrGePoint2d corner) {
        // A corner on the rim counts as inside when the shared part is sought, and as outside
        // otherwise. So an outline that touches the rim isn't returned as a separate hole but goes
        // through the net.
        return isOnEdge(convex, corner, unseen) ? areShared : contains(convex, corner);
    };
    // With all of the other polygon inside, the shared part is that polygon. What remains of the
    // convex one is its outline together with the other as a hole.
    if (std::ranges::all_of(other, isInside))
        return areShared ? Outlines{other} : Outlines{convex, other};
    std::vector<NetCurve> sides;
    for (const std::vector<ZrGePoint2d>& each : {convex, other})
        for (std::size_t i = 0; i < each.size(); ++i)
            sides.emplace_back(std::make_shared<ZrGeLineSeg2d>(each[i], each[(i + 1) % each.size()]), 0);
    Outlines parts;
    for (const CurveNet::Loop& area : CurveNet(std::move(sides)).areas()) {
        constexpr double inwards = 1e-6; // of a side
        std::vector<ZrGePoint2d> corners;
        for (const auto& side : area.curves)
            corners.push_back(side->startPoint());
        // Tests a point beside the middle of the first side, on its left, where the area is taken
        // to lie. With a side from (0, 0) to (2, 0) that is (1, 0.000002). The whole area lies on
        // one side of either outline, so one point decides for it.
        const ZrGeVector2d way = corners[1] - corners[0];
        const ZrGePoint2d inside = corners[0] + way / 2 + way.perpVector() * inwards;
        if (contains(convex, inside) && contains(other, inside) == areShared)
            parts.push_back(std::move(corners));
    }
    return parts;
}

bool doCross(ZrGePoint2d a, ZrGePoint2d b, ZrGePoint2d c, ZrGePoint2d d)
{
    // Each segment must have the ends of the other strictly on different sides. A product of 0
    // means that an end lies on the other's line, so touching and overlapping don't count as
    // crossing.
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
        // Each edge is turned to run from left to right, and its index remembers the place in the
        // outline. The modulo closes the polygon.
        auto p = polygon[i], q = polygon[(i + 1) % n];
        edges.push_back(p.x <= q.x ? Edge{p, q, i} : Edge{q, p, i});
    }
    std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) { return a.p.x < b.p.x; });
    const auto sideOf = [](const Edge& edge, ZrGePoint2d r) {
        return (edge.q - edge.p).crossProduct(r - edge.p);
    };
    // The edges are sorted by their left ends, so the first one that starts beyond the right end
    // of edge i ends the search for it.
    for (std::size_t i = 0; i < n; ++i)
        for (std::size_t j = i + 1; j < n && edges[j].p.x <= edges[i].q.x; ++j) {
            const auto gap = edges[i].index > edges[j].index ? edges[i].index - edges[j].index
                                                             : edges[j].index - edges[i].index;
            // Neighbours share a corner and would always seem to touch. The first and the last
            // edge are neighbours too, with indices n - 1 apart.
            if (gap == 1 || gap == n - 1)
                continue;
            const double a = sideOf(edges[i], edges[j].p), b = sideOf(edges[i], edges[j].q);
            const double c = sideOf(edges[j], edges[i].p), d = sideOf(edges[j], edges[i].q);
            // Unlike doCross this counts touching as well. When both edges lie on one line all
            // four sides are 0, and only the ranges tell whether they meet: x overlaps already by
            // the sorting, y is compared here.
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
    // The line goes through the first point and the one farthest from it, because a short base
    // would magnify rounding for distant points. No points at all count as colinear.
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

// Round all that the curve encloses, in the coordinates of the plane.
std::vector<zr::CurveNet::Loop> rimsOf(const ZrGeCurve3d& curve, const ZrGePlane& plane)
{
    // The curve is moved so that the plane becomes XY, and only then can its pieces be flattened
    // to 2D. The copy is owned here and gone after the call.
    const std::unique_ptr<ZrGeCurve3d> flat(curve.transformedCopy(ZrGeMatrix3d::worldToPlane(plane)));
    std::vector<zr::NetCurve> curves;
    for (auto& piece : zr::flattened(*flat))
        curves.emplace_back(std::move(piece), 0);
    return zr::CurveNet(std::move(curves)).rims();
}

double areaOf(const zr::CurveNet::Loop& loop)
{
    const ZrGePoint2d origin = loop.curves.front()->startPoint();
    double sum = 0;
    for (const auto& curve : loop.curves) {
        const ZrGeInterval range = curve->interval();
        // Each piece gives the area between itself and its chord, plus the triangle from the
        // loop's start to that chord. For a half disc of radius 1 the arc gives 1.571, and the
        // straight side and both triangles give 0.
        sum += curve->area(range.lowerBound(), range.upperBound()) +
               (curve->startPoint() - origin).crossProduct(curve->endPoint() - origin) / 2;
    }
    return std::fabs(sum);
}

} // namespace

double ZrSelfIntersectingCrvAreaCalculation::area() const
{
    ZrGePlane plane;
    if (!m_curve.isPlanar(plane))
        return 0;
    // Each rim counts as positive whichever way it runs, so separate parts add up and don't
    // cancel. A curve that isn't planar has the area 0.
    double sum = 0;
    for (const zr::CurveNet::Loop& rim : rimsOf(m_curve, plane))
        sum += areaOf(rim);
    return sum;
}

namespace
{

// Gives a closed curve for any curve. A closed one is used as it is and must outlive this object;
// an open one is copied and gets a line from its end to its start.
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
    // m_curve may point to m_made in this same object, and a copy would point into the old one.
    ClosedCurve(const ClosedCurve&) = delete;
    ClosedCurve& operator=(const ClosedCurve&) = delete;

    const ZrGeCurve3d& get() const { return *m_curve; }

    // It goes over to the other side there, between the two directions of the other passing.
    bool crossesAt(const SelfCrossing& crossing, const ZrGePlane& plane) const
    {
        // Directions are measured as turns counter-clockwise from the way back. If the first
        // passing comes from the west and goes east, to is 180 degrees; another from south to
        // north has 90 and 270, one on either side, and so crosses. With both on one side the
        // curve only touches itself.
        const double from = directionAt(crossing.first, false, plane);
        const auto turn = [&](double direction) {
            // fmod keeps the sign of its first argument, so whole turns are added to stay above 0.
            return std::fmod(direction - from + 4 * std::numbers::pi, 2 * std::numbers::pi);
        };
        constexpr double same = 1e-6;
        const double to = turn(directionAt(crossing.first, true, plane)),
                     a = turn(directionAt(crossing.second, false, plane)),
                     b = turn(directionAt(crossing.second, true, plane));
        // Directions within a millionth of a radian of the first passing lie on neither side, so
        // running along it isn't a crossing.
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
        // A tiny step relative to an average span. The direction to a nearby point, not the
        // derivative, is taken, as at a corner the way in and the way out differ.
        const double step = 1e-4 * range.length() / static_cast<double>(m_curve->keptSpans()->size());
        double near = isOn ? place + step : place - step;
        // The curve is closed, so a step over its end goes on at its start, and one before its
        // start at its end.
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

// In the coordinates of the plane.
class CorneredOutline
{
public:
    CorneredOutline(const ZrGeCurve3d& closed, const ZrGePlane& plane)
        : m_toPlane(ZrGeMatrix3d::worldToPlane(plane))
    {
        const std::unique_ptr<ZrGeCurve3d> flat(closed.transformedCopy(m_toPlane));
        m_pieces = piecesOf(*flat);
        zr::cutSidesAtCorners(m_pieces, gap);
    }

    bool comesBackTo(const ZrGePoint3d& place) const
    {
        const ZrGePoint3d flat = m_toPlane * place;
        const auto isThere = [&](const auto& piece) { return piece->startPoint().distanceTo(flat) <= gap; };
        // Each passing of the outline through a corner starts one piece there, so more than one
        // means that it comes back.
        return std::ranges::count_if(m_pieces, isThere) > 1;
    }

    // As hatches fill it, and regions take it: a loop within another is a hole, whichever way it runs.
    double filledArea() const
    {
        zr::Outline outline;
        double length = 0;
        for (const auto& piece : m_pieces) {
            // Plain pointers into m_pieces, which has to stay unchanged while the loops made from
            // them are in use.
            outline.push_back(piece.get());
            length += piece->length(piece->interval().lowerBound(), piece->interval().upperBound());
        }
        const double little = 1e-6 * length;
        // The polygon follows the outline ten times closer than the distance at which sideFilled
        // looks beside it, so its chords don't put a test point on the wrong side.
        const std::vector<ZrGePoint2d> corners = pointsAlong(outline, little / 10);
        double sum = 0;
        for (const zr::Outline& loop : zr::loopsAtCorners(outline, gap))
            sum += sideFilled(loop, corners, little) * sweptBy(loop);
        return sum;
    }

private:
    static constexpr double gap = 1e-6;

    static std::vector<ZrGePoint2d> pointsAlong(const zr::Outline& outline, double tolerance)
    {
        std::vector<ZrGePoint2d> all;
        for (const ZrGeCurve3d* const piece : outline) {
            ZrArray<ZrGePoint3d> points;
            ZrArray<double> places;
            piece->getSamplePoints(piece->interval().lowerBound(), piece->interval().upperBound(), tolerance,
                                   points, places);
            // Points where pieces join occur twice. That does no harm in contains, as an edge
            // without height is passed over.
            for (const ZrGePoint3d& point : points)
                all.emplace_back(point.x, point.y);
        }
        return all;
    }

    static double sweptBy(const zr::Outline& loop)
    {
        const ZrGePoint3d origin = loop.front()->startPoint();
        double sum = 0;
        // Like areaOf, but the sign stays, since it tells which way the loop runs.
        for (const ZrGeCurve3d* const piece : loop)
            sum += piece->area(piece->interval().lowerBound(), piece->interval().upperBound(), ZrGePlane()) +
                   (piece->startPoint() - origin).crossProduct(piece->endPoint() - origin).z / 2;
        return sum;
    }

    // 1: the left one, -1: the right one. Where pieces lie on each other both are alike.
    static int sideFilled(const zr::Outline& loop, const std::vector<ZrGePoint2d>& corners, double little)
    {
        constexpr double somewhere = 0.4871; // where hardly anything else touches it
        for (const ZrGeCurve3d* const piece : loop) {
            const double place = piece->interval().lowerBound() + somewhere * piece->interval().length();
            const ZrGePoint3d point = piece->evalPoint(place);
            const ZrGeVector3d along = piece->derivative(place, 1).normal() * little;
            const bool isLeft = zr::contains(corners, {point.x - along.y, point.y + along.x}),
                       isRight = zr::contains(corners, {point.x + along.y, point.y - along.x});
            // The first piece with just one side filled decides for the whole loop. If there is
            // none the result is 0 and the loop adds nothing.
            if (isLeft != isRight)
                return isLeft ? 1 : -1;
        }
        return 0;
    }

    ZrGeMatrix3d m_toPlane;
    std::vector<std::unique_ptr<ZrGeCurve3d>> m_pieces;
};

} // namespace

bool zr::crossesItself(const ZrGeCurve3d& curve, const ZrGePlane& plane)
{
    // The leading colons reach the helper in the unnamed namespace; without them this function's
    // own name would hide it.
    return ::crossesItself(ClosedCurve(curve), plane);
}

double zr::enclosedArea(const ZrGeCurve3d& curve, const ZrGePlane& plane)
{
    if (curve.type() == ZrGe::kCircArc3d) {
        const double radius = static_cast<const ZrGeCircArc3d&>(curve).radius(),
                     turn = curve.interval().length();
        // The area between an arc and its chord: with radius 2 a half circle gives 4 * 3.142 / 2 =
        // 6.283, and a full one gives 12.566.
        return radius * radius * (turn - std::sin(turn)) / 2;
    }
    const ClosedCurve closed(curve);
    // Comes from the curve as given, without the closing line, whose area against its own chord is
    // 0. It holds if nothing meets.
    const double swept =
        std::fabs(curve.area(curve.interval().lowerBound(), curve.interval().upperBound(), plane));
    const std::vector<SelfCrossing> meetings = selfCrossings(closed.get());
    if (meetings.empty())
        return swept;
    const CorneredOutline outline(closed.get(), plane);
    // A crossing at a corner that the outline visits twice can be resolved by cutting there. One
    // amid a piece needs the net, which finds the places itself.
    const auto crossesBetweenCorners = [&](const SelfCrossing& each) {
        return closed.crossesAt(each, plane) && !outline.comesBackTo(closed.get().evalPoint(each.first));
    };
    if (std::ranges::any_of(meetings, crossesBetweenCorners))
        return ZrSelfIntersectingCrvAreaCalculation(closed.get()).area();
    // What was swept counts loops twice that run the same way, and takes others off each other.
    constexpr double clearly = 1e-6;
    const double filled = outline.filledArea();
    // A loop of 1 within one of 9 that runs the same way is swept as 10 but filled as 8, and 8 is
    // returned. Within a millionth the two agree, and the swept area is kept, as it is when no
    // filled area was found.
    return filled > 0 && std::fabs(swept - filled) > clearly * filled ? filled : swept;
}

bool ZrSelfIntersectingCrvAreaCalculation::polygonize(
    const std::function<double(const ZrGePoint3d&)>& deviation, std::vector<ZrGePoint3d>& points,
    std::vector<int>& loopCounts) const
{
    // A curve that isn't planar returns false before the lists are cleared, so they keep what they
    // held.
    ZrGePlane plane;
    if (!m_curve.isPlanar(plane))
        return false;
    points.clear();
    loopCounts.clear();
    const ZrGeMatrix3d toSpace = ZrGeMatrix3d::planeToWorld(plane);
    const auto inSpace = [&](ZrGePoint2d p) { return toSpace * ZrGePoint3d(p.x, p.y, 0); };
    for (const zr::CurveNet::Loop& rim : rimsOf(m_curve, plane)) {
        const std::size_t before = points.size();
        // The allowed deviation is asked once for each rim, at its start in space, and holds for
        // all its curves.
        const double allowed = deviation(inSpace(rim.curves.front()->startPoint()));
        for (const auto& curve : rim.curves) {
            ZrArray<ZrGePoint2d> samples;
            ZrArray<double> places;
            const ZrGeInterval range = curve->interval();
            curve->getSamplePoints(range.lowerBound(), range.upperBound(), allowed, samples, places);
            // The last sample is left out because the next curve begins there, and after the last
            // curve the rim closes at its first point. A square of four lines gives 4 points, not
            // 8.
            for (int i = 0; i + 1 < samples.length(); ++i)
                points.push_back(inSpace(samples[i]));
        }
        // The loops lie one after another in points, so a reader needs these counts, in the same
        // order, to part them.
        loopCounts.push_back(static_cast<int>(points.size() - before));
    }
    return !loopCounts.empty();
}
