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
    : m_base(base.copy()), m_normal(normal.normal(ZrGeTol())), m_distance(distance)
{
}

ZrGeOffsetCurve3d::ZrGeOffsetCurve3d(const ZrGeOffsetCurve3d& other)
    : ZrGeOffsetCurve3d(*other.m_base, other.m_normal, other.m_distance)
{
}

ZrGeOffsetCurve3d& ZrGeOffsetCurve3d::operator=(const ZrGeOffsetCurve3d& other)
{
    auto base = owned(other.m_base->copy());
    m_base = std::move(base);
    m_normal = other.m_normal;
    m_distance = other.m_distance;
    m_spans.reset();
    return *this;
}

bool ZrGeOffsetCurve3d::setInterval(const ZrGeInterval& interval)
{
    m_spans.reset();
    return m_base->setInterval(interval);
}

ZrGeCurve3d& ZrGeOffsetCurve3d::transformBy(const ZrGeMatrix3d& m)
{
    m_spans.reset();
    m_base = owned(m_base->transformedCopy(m));
    const double scale = m.scale();
    const auto normal = m * m_normal;
    m_normal = normal / normal.length();
    m_distance *= m.det() < 0 ? -scale : scale;
    return *this;
}

ZrGeCurve3d& ZrGeOffsetCurve3d::reverse()
{
    m_spans.reset();
    m_base->reverse();
    m_distance = -m_distance;
    return *this;
}

ZrGePoint3d ZrGeOffsetCurve3d::evalPoint(double t) const
{
    const auto across = m_normal.crossProduct(m_base->derivative(t, 1));
    const double length = across.length();
    return m_base->evalPoint(t) + (length > 0 ? across * (m_distance / length) : ZrGeVector3d());
}

ZrGeVector3d ZrGeOffsetCurve3d::derivative(double t, int order) const
{
    const auto speed = m_base->derivative(t, 1), across = m_normal.crossProduct(speed);
    const double length = across.length();
    if (order == 1 && length > 0) {
        const auto change = m_normal.crossProduct(m_base->derivative(t, 2));
        return speed +
               (change - across * (across.dotProduct(change) / (length * length))) * (m_distance / length);
    }
    const auto range = interval();
    const double step = range.length() * 1e-6;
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
    const double size = std::fabs(m_distance) +
                        m_base->orthoBoundBlock().maxPoint().distanceTo(m_base->orthoBoundBlock().minPoint());
    const auto fit = [&](auto&& self, double from, double to, int depth) -> void {
        // The bend may jump where the next piece begins.
        const double third = (to - from) / 3, justBefore = to - (to - from) * 1e-8;
        const auto a = evalPoint(from), d = evalPoint(to), b = a + derivative(from, 1) * third,
                   c = d - derivative(justBefore, 1) * third;
        zr::Span span{
            {{a.x, a.y, a.z, 1}, {b.x, b.y, b.z, 1}, {c.x, c.y, c.z, 1}, {d.x, d.y, d.z, 1}}, from, to};
        const bool isShort = a.distanceTo(b) + b.distanceTo(c) + c.distanceTo(d) < tooShort * size;
        if (depth < 10 && !isShort &&
            span.at(0.5).distanceTo(evalPoint((from + to) / 2)) > closeness * size) {
            self(self, from, (from + to) / 2, depth + 1);
            self(self, (from + to) / 2, to, depth + 1);
        } else
            pieces.push_back(std::move(span));
    };
    const auto base = m_base->keptSpans();
    for (const auto& span : *base)
        fit(fit, span.from, span.to, 0);
    return pieces;
}

std::shared_ptr<const std::vector<zr::Span>> ZrGeOffsetCurve3d::keptSpans() const
{
    return zr::keptIn(m_spans, *this);
}
