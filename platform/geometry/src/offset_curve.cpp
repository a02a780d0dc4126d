/*
 * Evaluates a curve that runs beside a base curve at a signed distance, and approximates it with
 * cubic spans. Points and derivatives come from the base at the same parameter, shifted along the
 * cross product of the unit normal and the base's tangent. The object owns its copy of the base
 * and keeps its own, possibly narrower, range. Changes to this state drop the cached spans, which
 * would otherwise describe the former shape.
 */
#include "geometry/offset.h"

#include "geometry/src/spans.h"

#include <algorithm>
#include <cmath>

namespace
{
std::unique_ptr<ZrGeCurve3d> owned(ZrGeCurve3d* curve)
{
    return std::unique_ptr<ZrGeCurve3d>(curve);
}
} // namespace

ZrGeOffsetCurve3d::ZrGeOffsetCurve3d(const ZrGeCurve3d& base, const ZrGeVector3d& normal, double distance)
    : m_base(base.copy()), m_range(base.interval()), m_normal(normal.normal(ZrGeTol())), m_distance(distance)
{
}

ZrGeOffsetCurve3d::ZrGeOffsetCurve3d(const ZrGeOffsetCurve3d& other)
    : ZrGeOffsetCurve3d(*other.m_base, other.m_normal, other.m_distance)
{
    // The delegated constructor took the base's whole interval, so a narrowed range has to be put
    // back.
    m_range = other.m_range;
}

ZrGeOffsetCurve3d& ZrGeOffsetCurve3d::operator=(const ZrGeOffsetCurve3d& other)
{
    // Copied before m_base lets go of its curve, so that assigning an object to itself works.
    auto base = owned(other.m_base->copy());
    m_base = std::move(base);
    m_range = other.m_range;
    m_normal = other.m_normal;
    m_distance = other.m_distance;
    m_spans.reset();
    return *this;
}

bool ZrGeOffsetCurve3d::setInterval(const ZrGeInterval& interval)
{
    // The range can only shrink, as both bounds must lie within the present one. The negated
    // comparison also refuses a NaN length.
    if (!interval.isBounded() || !m_range.contains(interval.lowerBound()) ||
        !m_range.contains(interval.upperBound()) || !(interval.length() > ZrGeContext::gKnotTol))
        return false;
    m_spans.reset();
    m_range = interval;
    return true;
}

ZrGeCurve3d& ZrGeOffsetCurve3d::transformBy(const ZrGeMatrix3d& m)
{
    m_spans.reset();
    m_base = owned(m_base->transformedCopy(m));
    const double scale = m.scale();
    const auto normal = m * m_normal;
    m_normal = normal / normal.length();
    // Mirroring turns the cross product round, so the sign flips to stay on the mirrored side: 2
    // becomes -6 where the scale is 3.
    m_distance *= m.det() < 0 ? -scale : scale;
    return *this;
}

ZrGeCurve3d& ZrGeOffsetCurve3d::reverse()
{
    m_spans.reset();
    // Trimmed first, so that the reversed interval is the counterpart of m_range. The tangent
    // turns round too, hence the negated distance.
    m_base->setInterval(m_range);
    m_base->reverse();
    m_range = m_base->interval();
    m_distance = -m_distance;
    return *this;
}

ZrGePoint3d ZrGeOffsetCurve3d::evalPoint(double t) const
{
    const auto across = m_normal.crossProduct(m_base->derivative(t, 1));
    const double length = across.length();
    // Normal (0,0,1), tangent (2,0,0) and distance 3 give across (0,2,0), times 3/2, a shift of
    // (0,3,0). Where the tangent vanishes or runs along the normal, there is no direction to
    // divide out.
    return m_base->evalPoint(t) + (length > 0 ? across * (m_distance / length) : ZrGeVector3d());
}

ZrGeVector3d ZrGeOffsetCurve3d::derivative(double t, int order) const
{
    const auto speed = m_base->derivative(t, 1), across = m_normal.crossProduct(speed);
    const double length = across.length();
    if (order == 1 && length > 0) {
        const auto change = m_normal.crossProduct(m_base->derivative(t, 2));
        // The derivative of a unit vector: the part of change along across only alters its length
        // and is taken away. A counterclockwise circle of radius 5 with speed 5 and distance 2
        // gets speed 3.
        return speed +
               (change - across * (across.dotProduct(change) / (length * length))) * (m_distance / length);
    }
    const auto range = interval();
    const double step = range.length() * 1e-6;
    // Clamped to the range, so the difference becomes one-sided at either end.
    const double from = std::max(range.lowerBound(), t - step), to = std::min(range.upperBound(), t + step);
    if (order == 1)
        return (evalPoint(to) - evalPoint(from)) / (to - from);
    return (derivative(to, 1) - derivative(from, 1)) / (to - from);
}

std::vector<zr::Span> ZrGeOffsetCurve3d::spans() const
{
    // Cubic pieces with the tangents of the curve, halved until their middle fits. Where the curve turns back
    // on itself none ever would.
    constexpr double closeness = 1e-9, tooShort = 1e-6;
    std::vector<zr::Span> pieces;
    const ZrGeBoundBlock3d box = m_base->orthoBoundBlock(m_range);
    const double size = std::fabs(m_distance) + box.maxPoint().distanceTo(box.minPoint());
    const auto fit = [&](auto&& self, double from, double to, int depth) -> void {
        // The bend may jump where the next piece begins.
        const double third = (to - from) / 3, hair = (to - from) * 1e-8, justAfter = from + hair,
                     justBefore = to - hair;
        const auto a = evalPoint(from), d = evalPoint(to), b = a + derivative(justAfter, 1) * third,
                   c = d - derivative(justBefore, 1) * third;
        zr::Span span{
            {{a.x, a.y, a.z, 1}, {b.x, b.y, b.z, 1}, {c.x, c.y, c.z, 1}, {d.x, d.y, d.z, 1}}, from, to};
        const bool isShort = a.distanceTo(b) + b.distanceTo(c) + c.distanceTo(d) < tooShort * size;
        // Halving stops at depth 10, so one stretch yields at most 1024 pieces, pushed in
        // parameter order.
        if (depth < 10 && !isShort && to - from > 2 * ZrGeContext::gKnotTol &&
            span.at(0.5).distanceTo(evalPoint((from + to) / 2)) > closeness * size) {
            self(self, from, (from + to) / 2, depth + 1);
            self(self, (from + to) / 2, to, depth + 1);
        } else
            pieces.push_back(std::move(span));
    };
    double from = m_range.lowerBound();
    const auto fitUpTo = [&](double to) {
        // A sliver leaves from where it is, so the next stretch takes it in. With range 2 to 8 and
        // base spans ending at 1, 5 and 10, the stretches are 2 to 5 and 5 to 8.
        if (to - from <= ZrGeContext::gKnotTol)
            return;
        fit(fit, from, to, 0);
        from = to;
    };
    const auto base = m_base->keptSpans();
    for (const auto& span : *base)
        if (span.to < m_range.upperBound() - ZrGeContext::gKnotTol)
            fitUpTo(span.to);
    fitUpTo(m_range.upperBound());
    return pieces;
}

std::shared_ptr<const std::vector<zr::Span>> ZrGeOffsetCurve3d::keptSpans() const
{
    return zr::keptIn(m_spans, *this);
}
