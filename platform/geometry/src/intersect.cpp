#include "geometry/intersect.h"

#include "geometry/src/spans.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{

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
    if (!line || (range.isBounded() && !axis))
        return curve.spans();
    const auto box = other.orthoBoundBlock();
    const auto half = (box.maxPoint() - box.minPoint()) / 2;
    const auto centre = box.minPoint() + half;
    const auto nearest = axis ? curve.projClosestPointTo(centre, *axis) : curve.closestPointTo(centre);
    const double reach = half.length() * 1.01 / line->givenDirection().length() + 1e-9;
    const double middle = curve.paramOf(nearest);
    const double from = std::max(range.lowerBound(), middle - (axis ? 1e6 : 1) * reach);
    const double to = std::min(range.upperBound(), middle + (axis ? 1e6 : 1) * reach);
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
        auto other = std::ranges::lower_bound(others, own.low - widest - 2 * allowed, {}, &Reach::low);
        for (; other != others.end() && other->low <= own.high + 2 * allowed; ++other)
            if (other->high >= own.low - 2 * allowed)
                visit(span, *other->span);
    }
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
        if (meet)
            m_points.push_back({first.paramOf(here), second.paramOf(axis ? there : here), here});
        else if (!axis && lineA->overlap(*lineB, part, tol))
            m_overlaps.push_back(part);
        return;
    }

    if (const auto* arcA = dynamic_cast<const ZrGeCircArc3d*>(&first),
        *arcB = dynamic_cast<const ZrGeCircArc3d*>(&second);
        arcA && arcB && !axis && crossInPlane(*arcA, *arcB, tol))
        return;

    const auto spansA = spansNear(first, second, axis), spansB = spansNear(second, first, axis);
    const double allowed = tol.computed(largestCoordinate((lineA ? second : first).orthoBoundBlock()));
    forNeighbours(spansA, spansB, axis, allowed, [&](const zr::Span& a, const zr::Span& b) {
        std::vector<zr::SpanCrossing> found;
        zr::crossSpans(a, b, axis, allowed, found);
        for (const auto& crossing : found)
            m_points.push_back({first.parameterOf(a, crossing.first), second.parameterOf(b, crossing.second),
                                a.at(crossing.first)});
    });
    std::sort(m_points.begin(), m_points.end(),
              [](const Meeting& a, const Meeting& b) { return a.first < b.first; });
    mergeTouches(first, second, axis, allowed);
}

// Arcs of one plane have a closed form. False: they are in no such position, or lie on each other.
bool ZrGeCurveCurveInt3d::crossInPlane(const ZrGeCircArc3d& first, const ZrGeCircArc3d& second,
                                       const ZrGeTol& tol)
{
    const auto between = second.center() - first.center();
    const double distance = between.length(), r = first.radius(), s = second.radius();
    const double allowed = tol.computed(std::max({std::fabs(first.center().x), std::fabs(first.center().y),
                                                  std::fabs(first.center().z), distance, r, s}));
    if (!first.normal().isParallelTo(second.normal(), tol) ||
        std::fabs(between.dotProduct(first.normal())) > allowed || distance <= allowed)
        return false;
    if (distance > r + s + allowed || distance < std::fabs(r - s) - allowed)
        return true;
    const auto along = between / distance, across = first.normal().crossProduct(along);
    const double foot = (distance + (r - s) * (r + s) / distance) / 2;
    const double half = std::sqrt(std::max((r - foot) * (r + foot), 0.0));
    m_points.reserve(2);
    const auto add = [&](const ZrGePoint3d& p) {
        double t = 0, u = 0;
        if (first.isOn(p, t, tol) && second.isOn(p, u, tol))
            m_points.push_back({t, u, p});
    };
    add(first.center() + along * foot + across * half);
    if (half > std::sqrt(2 * r * allowed)) // else they only touch
        add(first.center() + along * foot - across * half);
    if (m_points.size() == 2 && m_points[1].first < m_points[0].first)
        std::swap(m_points[0], m_points[1]);
    return true;
}

// Two pieces that join both find a meeting there; and curves that touch are within the tolerance of each
// other along a stretch, whose middle is the place.
void ZrGeCurveCurveInt3d::mergeTouches(const ZrGeCurve3d& first, const ZrGeCurve3d& second,
                                       const ZrGeVector3d* axis, double allowed)
{
    const auto stayTogether = [&](double from, double to) {
        const auto p = first.evalPoint((from + to) / 2);
        auto gap = (axis ? second.projClosestPointTo(p, *axis) : second.closestPointTo(p)) - p;
        if (axis)
            gap -= *axis * gap.dotProduct(*axis);
        return gap.length() <= 2 * allowed;
    };
    const auto isSame = [&](const Meeting& a, const Meeting& b) {
        return a.point.distanceTo(b.point) <= 4 * allowed || stayTogether(a.first, b.first);
    };
    std::vector<Meeting> merged;
    for (std::size_t i = 0; i < m_points.size();) {
        std::size_t end = i + 1;
        while (end < m_points.size() && isSame(m_points[end - 1], m_points[end]))
            ++end;
        merged.push_back(m_points[i]);
        if (end > i + 1) {
            auto& touch = merged.back();
            touch.first = (m_points[i].first + m_points[end - 1].first) / 2;
            touch.point = first.evalPoint(touch.first);
            touch.second = second.paramOf(axis ? second.projClosestPointTo(touch.point, *axis) : touch.point);
        }
        i = end;
    }
    if (merged.size() > 1 && first.isClosed() &&
        merged.front().point.distanceTo(merged.back().point) <= 4 * allowed)
        merged.pop_back();
    m_points = std::move(merged);
}

void ZrGeCurveCurveInt3d::getIntParams(int i, double& first, double& second) const
{
    first = m_points[static_cast<std::size_t>(i)].first;
    second = m_points[static_cast<std::size_t>(i)].second;
}
