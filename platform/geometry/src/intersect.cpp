/*
 * Finds where two curves meet, in space or as seen along a direction, for which a null axis means
 * space. Two lines are solved directly, and two arcs in a closed form where their planes allow it.
 * What is left is cut into spans, of which neighbouring pairs are crossed numerically within a
 * tolerance that grows with the coordinates. The places so found are sorted along the first curve
 * and then merged, as one meeting may be found by several spans. Results gather in m_points as a
 * parameter on each curve and the point on the first.
 */
#include "geometry/intersect.h"

#include "geometry/src/span_crossings.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

// Gives the size from which the tolerance is computed; a box without end makes it infinite.
double largestCoordinate(const ZrGeBoundBlock3d& box)
{
    double largest = 0;
    for (int i = 0; i < 3; ++i)
        largest = std::max({largest, std::fabs(box.minPoint()[i]), std::fabs(box.maxPoint()[i])});
    return largest;
}

// A line counts only where it passes the other curve: far ends would cost the digits that matter.
std::vector<zr::Span> spansNear(const ZrGeCurve3d& curve, const ZrGeCurve3d& other, const ZrGeVector3d* axis)
{
    const auto* line = dynamic_cast<const ZrGeLinearEnt3d*>(&curve);
    const auto range = curve.interval();
    // Seen along an axis even a line with ends is cut, while in space it goes whole.
    if (!line || (range.isBounded() && !axis))
        return curve.spans();
    const auto box = other.orthoBoundBlock();
    const auto half = (box.maxPoint() - box.minPoint()) / 2;
    const auto centre = box.minPoint() + half;
    const auto nearest = axis ? curve.projClosestPointTo(centre, *axis) : curve.closestPointTo(centre);
    // A line that climbs along the axis has to go farther to get past.
    constexpr double steepest = 1e-9;
    const double whole = line->givenDirection().length(),
                 seen = zr::across(line->givenDirection(), axis).length();
    // Half the diagonal is turned from a distance into parameters: with half 5 and a direction of
    // length 2 it is 5.05 / 2 = 2.525. Seen along an axis the direction looks shorter and the
    // reach grows. A line nearly along the axis would divide by almost nothing, so its whole
    // length serves instead. The last term keeps some length where the box is a single point.
    const double reach = half.length() * 1.01 / (seen > steepest * whole ? seen : whole) + 1e-9;
    const double middle = curve.paramOf(nearest);
    // The cut stays within the line's own ends.
    const double from = std::max(range.lowerBound(), middle - reach);
    const double to = std::min(range.upperBound(), middle + reach);
    const auto p = curve.evalPoint(from), q = curve.evalPoint(to);
    return {{{{p.x, p.y, p.z, 1}, {q.x, q.y, q.z, 1}}, from, to}};
}

// How far a piece reaches along one direction.
struct Reach {
    double low = HUGE_VAL, high = -HUGE_VAL;
    const zr::Span* span = nullptr;
};

Reach reachOf(const zr::Span& span, const ZrGeVector3d& along)
{
    Reach reach{.span = &span};
    for (const auto& pole : span.poles) {
        // Poles carry their coordinates multiplied by the weight, hence the division. With
        // positive weights a span lies within the hull of its poles, so these bounds hold it
        // whole.
        const double place = (pole.x * along.x + pole.y * along.y + pole.z * along.z) / pole.w;
        reach.low = std::min(reach.low, place);
        reach.high = std::max(reach.high, place);
    }
    return reach;
}

// Calls visit(a, b) for the pairs that lie beside each other in one direction: few of those that there are.
template <class Visit>
void forNeighbours(const std::vector<zr::Span>& first, const std::vector<zr::Span>& second,
                   const ZrGeVector3d* axis, double allowed, const Visit& visit)
{
    // Perpendicular to the axis, because places that differ just along it count as the same.
    const ZrGeVector3d along = axis ? axis->perpVector() : ZrGeVector3d::kXAxis;
    std::vector<Reach> others;
    double widest = 0;
    for (const auto& span : second) {
        others.push_back(reachOf(span, along));
        widest = std::max(widest, others.back().high - others.back().low);
    }
    std::ranges::sort(others, {}, &Reach::low);
    for (const auto& span : first) {
        const Reach own = reachOf(span, along);
        // The others are sorted by where they begin, so one that begins more than the widest
        // length before this span can't reach it. With own.low 10, widest 3 and allowed 0 the
        // search starts at 7. The walk ends at the first that begins past own.high.
        auto other = std::ranges::lower_bound(others, own.low - widest - 2 * allowed, {}, &Reach::low);
        for (; other != others.end() && other->low <= own.high + 2 * allowed; ++other)
            if (other->high >= own.low - 2 * allowed)
                visit(span, *other->span);
    }
}

struct Place {
    double first, second;
    ZrGePoint3d point;
    zr::SpanCrossing::Kind kind;
};

// Of the places along a stretch where both stay within the tolerance. A touch is known exactly, and where
// they lie on each other they neither cross nor touch.
Place chiefOf(const Place& a, const Place& b)
{
    // The order of the enumerators ranks the kinds, so reordering them changes which place is
    // kept. Between equals the first stays.
    return b.kind > a.kind ? b : a;
}

// Two pieces that join both find a meeting there, and so do the start and the end of a closed curve.
std::vector<Place> joined(const std::vector<Place>& places, const ZrGeCurve3d& first,
                          const ZrGeCurve3d& second, const ZrGeVector3d* axis, double allowed)
{
    // Whether the second curve is still beside the first at this parameter; along the axis
    // distance doesn't count.
    const auto areTogether = [&](double at) {
        const auto p = first.evalPoint(at);
        const auto gap = (axis ? second.projClosestPointTo(p, *axis) : second.closestPointTo(p)) - p;
        return zr::across(gap, axis).length() <= 2 * allowed;
    };
    std::vector<Place> chiefs;
    // Needs places sorted by the first parameter. Each is compared with its direct predecessor,
    // not with the chief, so a long chain of places becomes one meeting as long as the curves stay
    // together halfway between neighbours.
    for (std::size_t i = 0; i < places.size(); ++i)
        if (i > 0 && areTogether((places[i - 1].first + places[i].first) / 2))
            chiefs.back() = chiefOf(chiefs.back(), places[i]);
        else
            chiefs.push_back(places[i]);
    const auto range = first.interval();
    // The last stretch may run on over the seam into the first one. They are one meeting if the
    // curves are together at the seam and halfway from it to the outermost place on either side.
    if (chiefs.size() > 1 && first.isClosed() && areTogether(range.lowerBound()) &&
        areTogether((range.lowerBound() + places.front().first) / 2) &&
        areTogether((range.upperBound() + places.back().first) / 2)) {
        chiefs.front() = chiefOf(chiefs.front(), chiefs.back());
        chiefs.pop_back();
    }
    // Removed after the merging, since until then they link the places of a stretch.
    std::erase_if(chiefs, [](const Place& each) { return each.kind == zr::SpanCrossing::BeginsToLieOn; });
    // The chief taken over the seam may have the greatest parameter yet stand in front.
    std::ranges::sort(chiefs, {}, &Place::first);
    return chiefs;
}

} // namespace

ZrGeCurveCurveInt3d::ZrGeCurveCurveInt3d(const ZrGeCurve3d& first, const ZrGeCurve3d& second,
                                         const ZrGeTol& tol)
{
    find(first, second, nullptr, tol);
}

ZrGeCurveCurveInt3d::ZrGeCurveCurveInt3d(const ZrGeCurve3d& first, const ZrGeCurve3d& second,
                                         const ZrGeVector3d& direction, const ZrGeTol& tol)
{
    // A unit axis, as the lengths measured across it depend on that.
    const auto axis = direction.normal(ZrGeTol());
    find(first, second, &axis, tol);
}

void ZrGeCurveCurveInt3d::find(const ZrGeCurve3d& first, const ZrGeCurve3d& second, const ZrGeVector3d* axis,
                               const ZrGeTol& tol)
{
    const auto *lineA = dynamic_cast<const ZrGeLinearEnt3d*>(&first),
               *lineB = dynamic_cast<const ZrGeLinearEnt3d*>(&second);
    if (lineA && lineB) {
        ZrGePoint3d here, there;
        ZrGeLineSeg3d part;
        const bool meet = axis ? lineA->projIntersectWith(*lineB, *axis, here, there, tol)
                               : lineA->intersectWith(*lineB, here, tol);
        // Lines that don't meet may share a stretch, which is looked for in space alone. For a
        // view each line gets the parameter of its own point, as the two differ along the axis.
        if (meet)
            m_points.push_back({first.paramOf(here), second.paramOf(axis ? there : here), here});
        else if (!axis && lineA->overlap(*lineB, part, tol))
            m_overlaps.push_back(part);
        return;
    }

    if (const auto* arcA = dynamic_cast<const ZrGeCircArc3d*>(&first),
        *arcB = dynamic_cast<const ZrGeCircArc3d*>(&second);
        arcA && arcB && crossInPlane(*arcA, *arcB, axis, tol))
        return;

    const auto spansA = spansNear(first, second, axis), spansB = spansNear(second, first, axis);
    // Taken from a curve that is no line, because an endless line has an endless box. Two lines
    // have returned above, so one of the two is curved.
    const double allowed = tol.computed(largestCoordinate((lineA ? second : first).orthoBoundBlock()));
    std::vector<Place> places;
    forNeighbours(spansA, spansB, axis, allowed, [&](const zr::Span& a, const zr::Span& b) {
        // Crossings are given within a span, and parameterOf turns them into parameters of the
        // whole curve.
        std::vector<zr::SpanCrossing> found;
        zr::crossSpans(a, b, axis, allowed, found);
        for (const auto& crossing : found)
            places.push_back({first.parameterOf(a, crossing.first), second.parameterOf(b, crossing.second),
                              a.at(crossing.first), crossing.kind});
    });
    std::ranges::sort(places, {}, &Place::first);
    for (const auto& each : joined(places, first, second, axis, allowed))
        m_points.push_back({each.first, each.second, each.point});
}

// Arcs of one plane, or that are seen as such, have a closed form. False: they are in no such position, or
// lie on each other.
bool ZrGeCurveCurveInt3d::crossInPlane(const ZrGeCircArc3d& first, const ZrGeCircArc3d& second,
                                       const ZrGeVector3d* axis, const ZrGeTol& tol)
{
    const auto apart = second.center() - first.center();
    const double height = apart.dotProduct(first.normal());
    // The offset between the centres without its part along the normal, so that both circles can
    // be treated as lying in the first one's plane.
    const auto between = apart - first.normal() * height;
    const double distance = between.length(), r = first.radius(), s = second.radius();
    const double allowed = tol.computed(std::max({std::fabs(first.center().x), std::fabs(first.center().y),
                                                  std::fabs(first.center().z), distance, r, s}));
    // Circles about one centre are left to the general way; this also keeps the divisions by
    // distance below from meeting zero.
    if (!first.normal().isParallelTo(second.normal(), tol) || distance <= allowed ||
        (axis ? !first.normal().isParallelTo(*axis, tol) : std::fabs(height) > allowed))
        return false;
    // True without points means settled: they don't meet. With radii 5 and 3 that holds for
    // distances of 9 and of 1.
    if (distance > r + s + allowed || distance < std::fabs(r - s) - allowed)
        return true;
    const bool areBeside = distance >= r + s - allowed, isOneInside = distance <= std::fabs(r - s) + allowed;
    // Seen from the smaller circle: of the larger one fewer digits are left for where they cross.
    const bool isFirstSmaller = r <= s;
    const double small = std::min(r, s), large = std::max(r, s);
    const auto along = between / (isFirstSmaller ? distance : -distance),
               across = first.normal().crossProduct(along);
    const auto center = isFirstSmaller ? first.center() : first.center() + between;
    // How far from the smaller centre, towards the larger, the line through both crossings lies.
    // Radii 3 and 5 at distance 4 give (4 - 2 * 8 / 4) / 2 = 0, and half becomes 3. When the
    // smaller touches from inside, the place is on the side away from the larger centre, hence the
    // minus.
    const double foot = areBeside     ? small
                        : isOneInside ? -small
                                      : (distance - (large - small) * (large + small) / distance) / 2;
    // Rounding can take the product just below zero, which the root must not see.
    const double half =
        areBeside || isOneInside ? 0 : std::sqrt(std::max((small - foot) * (small + foot), 0.0));
    m_points.reserve(2);
    ZrGeTol near = tol;
    near.setEqualPoint(allowed);
    // The formulas know whole circles, so a place counts if both arcs reach it. For the second it
    // is lifted back by height to that arc's plane.
    const auto add = [&](const ZrGePoint3d& p) {
        double t = 0, u = 0;
        if (first.isOn(p, t, near) && second.isOn(p + first.normal() * height, u, near))
            m_points.push_back({t, u, p});
    };
    add(center + along * foot + across * half);
    if (half > 0)
        add(center + along * foot - across * half);
    // Same order as from the general way: along the first curve.
    if (m_points.size() == 2 && m_points[1].first < m_points[0].first)
        std::swap(m_points[0], m_points[1]);
    return true;
}

// The index must be from zero to below the number of points.
void ZrGeCurveCurveInt3d::getIntParams(int i, double& first, double& second) const
{
    first = m_points[static_cast<std::size_t>(i)].first;
    second = m_points[static_cast<std::size_t>(i)].second;
}
