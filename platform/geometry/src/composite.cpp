#include "geometry/composite.h"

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

ZrGeCompositeCurve3d::ZrGeCompositeCurve3d(const ZrGeCompositeCurve3d& other)
{
    *this = other;
}

ZrGeCompositeCurve3d& ZrGeCompositeCurve3d::operator=(const ZrGeCompositeCurve3d& other)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> pieces;
    for (const auto& piece : other.m_pieces)
        pieces.push_back(owned(piece->copy()));
    m_pieces = std::move(pieces);
    return *this;
}

void ZrGeCompositeCurve3d::setCurveList(const ZrArray<ZrGeCurve3d*>& curves)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> pieces;
    for (const ZrGeCurve3d* curve : curves)
        pieces.push_back(owned(curve->copy()));
    m_pieces = std::move(pieces);
}

void ZrGeCompositeCurve3d::getCurveList(ZrArray<const ZrGeCurve3d*>& curves) const
{
    curves.clear();
    for (const auto& piece : m_pieces)
        curves.append(piece.get());
}

ZrGeCurve3d& ZrGeCompositeCurve3d::transformBy(const ZrGeMatrix3d& m)
{
    for (auto& piece : m_pieces)
        piece = owned(piece->transformedCopy(m)); // an arc may become elliptical
    return *this;
}

ZrGeCurve3d* ZrGeCompositeCurve3d::transformedCopy(const ZrGeMatrix3d& m) const
{
    auto* result = new ZrGeCompositeCurve3d(*this);
    result->transformBy(m);
    return result;
}

ZrGeCurve3d& ZrGeCompositeCurve3d::reverse()
{
    std::reverse(m_pieces.begin(), m_pieces.end());
    for (auto& piece : m_pieces)
        piece->reverse();
    return *this;
}

int ZrGeCompositeCurve3d::indexAt(double t, double& own) const
{
    const int index = std::clamp(static_cast<int>(std::floor(t)), 0, count() - 1);
    const auto range = piece(index).interval();
    own = range.lowerBound() + (t - index) * range.length();
    return index;
}

bool ZrGeCompositeCurve3d::setInterval(const ZrGeInterval& wanted)
{
    const auto range = interval();
    if (!wanted.isBounded() || !range.contains(wanted.lowerBound()) || !range.contains(wanted.upperBound()) ||
        !(wanted.length() > 0))
        return false;
    std::vector<std::unique_ptr<ZrGeCurve3d>> kept;
    for (int i = 0; i < count(); ++i) {
        const double from = std::max(wanted.lowerBound(), static_cast<double>(i)),
                     to = std::min(wanted.upperBound(), i + 1.0);
        if (to - from <= range.tolerance())
            continue;
        auto part = owned(piece(i).copy());
        const auto own = part->interval();
        if (!part->setInterval(
                {own.lowerBound() + (from - i) * own.length(), own.lowerBound() + (to - i) * own.length()}))
            return false;
        kept.push_back(std::move(part));
    }
    if (kept.empty())
        return false;
    m_pieces = std::move(kept);
    return true;
}

ZrGePoint3d ZrGeCompositeCurve3d::evalPoint(double t) const
{
    double own = 0;
    const int index = indexAt(t, own);
    return piece(index).evalPoint(own);
}

ZrGeVector3d ZrGeCompositeCurve3d::derivative(double t, int order) const
{
    double own = 0;
    const int index = indexAt(t, own);
    return piece(index).derivative(own, order) * std::pow(piece(index).interval().length(), order);
}

std::vector<zr::Span> ZrGeCompositeCurve3d::spans() const
{
    std::vector<zr::Span> all;
    for (int i = 0; i < count(); ++i) {
        const auto range = piece(i).interval();
        for (auto& span : piece(i).spans()) {
            span.from = i + (span.from - range.lowerBound()) / range.length();
            span.to = i + (span.to - range.lowerBound()) / range.length();
            all.push_back(std::move(span));
        }
    }
    return all;
}

// A piece knows what a place in its own spans stands for; they only carry our parameters here.
double ZrGeCompositeCurve3d::parameterOf(const zr::Span& span, double place) const
{
    const int i = std::clamp(static_cast<int>(std::floor((span.from + span.to) / 2)), 0, count() - 1);
    const auto range = piece(i).interval();
    auto own = span;
    own.from = range.lowerBound() + (span.from - i) * range.length();
    own.to = range.lowerBound() + (span.to - i) * range.length();
    return i + (piece(i).parameterOf(own, place) - range.lowerBound()) / range.length();
}

double ZrGeCompositeCurve3d::placeOf(const zr::Span& span, double t) const
{
    const int i = std::clamp(static_cast<int>(std::floor((span.from + span.to) / 2)), 0, count() - 1);
    const auto range = piece(i).interval();
    auto own = span;
    own.from = range.lowerBound() + (span.from - i) * range.length();
    own.to = range.lowerBound() + (span.to - i) * range.length();
    return piece(i).placeOf(own, range.lowerBound() + (t - i) * range.length());
}

// Offset curves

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
    return *this;
}

ZrGeCurve3d& ZrGeOffsetCurve3d::transformBy(const ZrGeMatrix3d& m)
{
    m_base = owned(m_base->transformedCopy(m));
    const double scale = m.scale();
    const auto normal = m * m_normal;
    m_normal = normal / normal.length();
    m_distance *= m.det() < 0 ? -scale : scale;
    return *this;
}

ZrGeCurve3d& ZrGeOffsetCurve3d::reverse()
{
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
    const auto range = interval();
    const double step = range.length() * 1e-6;
    const double from = std::max(range.lowerBound(), t - step), to = std::min(range.upperBound(), t + step);
    if (order == 1)
        return (evalPoint(to) - evalPoint(from)) / (to - from);
    return (derivative(to, 1) - derivative(from, 1)) / (to - from);
}

std::vector<zr::Span> ZrGeOffsetCurve3d::spans() const
{
    // Cubic pieces with the tangents of the curve, halved until their middle fits.
    constexpr double closeness = 1e-9;
    std::vector<zr::Span> pieces;
    const double size = std::fabs(m_distance) +
                        m_base->orthoBoundBlock().maxPoint().distanceTo(m_base->orthoBoundBlock().minPoint());
    const auto fit = [&](auto&& self, double from, double to, int depth) -> void {
        const double third = (to - from) / 3;
        const auto a = evalPoint(from), d = evalPoint(to), b = a + derivative(from, 1) * third,
                   c = d - derivative(to, 1) * third;
        zr::Span span{
            {{a.x, a.y, a.z, 1}, {b.x, b.y, b.z, 1}, {c.x, c.y, c.z, 1}, {d.x, d.y, d.z, 1}}, from, to};
        if (depth < 10 && span.at(0.5).distanceTo(evalPoint((from + to) / 2)) > closeness * size) {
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
