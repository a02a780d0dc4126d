/*
 * Evaluates, splits and bounds rational Bezier pieces, and lists where one may be nearest to a
 * point. The work is done on poles multiplied by their weight, so mixing them stays polynomial and
 * the division by the weight comes last. Extremes are roots of Bernstein polynomials built from
 * the poles, not results of sampling.
 */
#include "geometry/src/spans.h"

#include "geometry/curves3d.h"

#include <algorithm>
#include <cmath>

namespace zr
{

namespace
{

using Pole = Span::Pole;

Pole middle(const Pole& a, const Pole& b)
{
    return {(a.x + b.x) / 2, (a.y + b.y) / 2, (a.z + b.z) / 2, (a.w + b.w) / 2};
}

// The weight is mixed like the coordinates, so the result is a pole again; mixing divided points
// would leave a rational curve.
Pole mix(const Pole& a, const Pole& b, double s)
{
    const double r = 1 - s;
    return {a.x * r + b.x * s, a.y * r + b.y * s, a.z * r + b.z * s, a.w * r + b.w * s};
}

// The last two points of de Casteljau's scheme give place and direction.
void lastTwo(const std::vector<Pole>& poles, double s, Pole& a, Pole& b)
{
    // Room for degree 75: a piece may have no more than 76 poles.
    Pole work[76];
    std::copy(poles.begin(), poles.end(), work);
    for (std::size_t n = poles.size(); n > 2; --n)
        for (std::size_t i = 0; i + 1 < n; ++i)
            work[i] = mix(work[i], work[i + 1], s);
    a = work[0];
    b = work[poles.size() > 1 ? 1 : 0];
}

} // namespace

Bernstein Span::coordinate(double Pole::*part) const
{
    Bernstein values(degree());
    for (int i = 0; i <= degree(); ++i)
        values[i] = poles[static_cast<std::size_t>(i)].*part;
    return values;
}

bool Span::isRational() const
{
    for (const auto& pole : poles)
        if (pole.w != poles[0].w)
            return true;
    return false;
}

ZrGePoint3d Span::at(double s) const
{
    Pole a, b;
    lastTwo(poles, s, a, b);
    return mix(a, b, s).point();
}

ZrGeVector3d Span::derivative(double s) const
{
    Pole a, b;
    lastTwo(poles, s, a, b);
    const auto p = mix(a, b, s);
    const double n = degree();
    // Quotient rule for X / w, that is (X' - X / w * w') / w. X' and w' are the degree times the
    // difference of the last two poles.
    const double dw = n * (b.w - a.w);
    return ZrGeVector3d(n * (b.x - a.x) - p.x / p.w * dw, n * (b.y - a.y) - p.y / p.w * dw,
                        n * (b.z - a.z) - p.z / p.w * dw) /
           p.w;
}

void Span::halve(Span& left, Span& right) const
{
    right.poles = poles;
    left.poles.resize(poles.size());
    // The first pole of each level belongs to the left half, and what remains at the end is the
    // right one: values 0, 4, 0 become 0, 2, 2 and 2, 2, 0.
    for (std::size_t level = 0; level < poles.size(); ++level) {
        left.poles[level] = right.poles[0];
        for (std::size_t i = 0; i + 1 < poles.size() - level; ++i)
            right.poles[i] = middle(right.poles[i], right.poles[i + 1]);
    }
    left.from = from;
    left.to = right.from = (from + to) / 2;
    right.to = to;
}

ZrGeBoundBlock3d Span::polesBox() const
{
    ZrGeBoundBlock3d box;
    for (const auto& pole : poles)
        box.extend(pole.point());
    return box;
}

ZrGeBoundBlock3d Span::box() const
{
    ZrGeBoundBlock3d box(poles.front().point(), poles.back().point());
    if (degree() < 2)
        return box;
    // A coordinate x / w turns back where x' w - x w' is 0. Pieces of degree 1 run straight, so
    // their ends were enough.
    const auto w = coordinate(&Pole::w);
    for (const auto part : {&Pole::x, &Pole::y, &Pole::z}) {
        const auto x = coordinate(part);
        for (const double s : (x.derivative() * w - x * w.derivative()).roots())
            box.extend(at(s));
    }
    return box;
}

KeptSpans keptIn(KeptSpans& place, const ZrGeCurve3d& curve)
{
    if (KeptSpans spans = std::atomic_load(&place))
        return spans;
    // Threads that find the place empty together each make a list and the last one stored stays;
    // the others live on through their shared pointers.
    const auto made = std::make_shared<const std::vector<Span>>(curve.spans());
    std::atomic_store(&place, made);
    return made;
}

std::vector<double> nearestPlaces(const Span& span, const ZrGePoint3d& p, const ZrGeVector3d* axis)
{
    // Relative to the point: large coordinates would lose the small distance. With N = C w - p w the
    // distance is least where N . (N' w - N w') = 0, and where N . N' = 0 if all weights are the same.
    Bernstein x(span.degree()), y(span.degree()), z(span.degree());
    for (int i = 0; i <= span.degree(); ++i) {
        const auto& pole = span.poles[static_cast<std::size_t>(i)];
        // Taking away the part along the axis is linear, so it can be done pole by pole. The axis
        // must have length 1.
        const auto v = across({pole.x - p.x * pole.w, pole.y - p.y * pole.w, pole.z - p.z * pole.w}, axis);
        x[i] = v.x;
        y[i] = v.y;
        z[i] = v.z;
    }
    Bernstein sum;
    if (span.isRational()) {
        const auto w = span.coordinate(&Pole::w), dw = w.derivative();
        sum = x * (x.derivative() * w - x * dw) + y * (y.derivative() * w - y * dw) +
              z * (z.derivative() * w - z * dw);
    } else
        sum = x * x.derivative() + y * y.derivative() + z * z.derivative();
    // Places where the distance is greatest are roots too, so callers must compare.
    auto places = sum.roots();
    places.insert(places.begin(), 0.0);
    places.push_back(1.0);
    return places;
}

} // namespace zr
