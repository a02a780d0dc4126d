#include "geometry/src/spans.h"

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

Pole mix(const Pole& a, const Pole& b, double s)
{
    const double r = 1 - s;
    return {a.x * r + b.x * s, a.y * r + b.y * s, a.z * r + b.z * s, a.w * r + b.w * s};
}

ZrGePoint3d project(const Pole& p)
{
    return {p.x / p.w, p.y / p.w, p.z / p.w};
}

// The last two points of de Casteljau's scheme give place and direction.
void lastTwo(const std::vector<Pole>& poles, double s, Pole& a, Pole& b)
{
    Pole work[76];
    std::copy(poles.begin(), poles.end(), work);
    for (std::size_t n = poles.size(); n > 2; --n)
        for (std::size_t i = 0; i + 1 < n; ++i)
            work[i] = mix(work[i], work[i + 1], s);
    a = work[0];
    b = work[poles.size() > 1 ? 1 : 0];
}

ZrGeVector3d across(const ZrGeVector3d& v, const ZrGeVector3d* axis)
{
    return axis ? v - *axis * v.dotProduct(*axis) : v;
}

// How far the inner poles leave the chord: below the tolerance the piece is a line segment.
double bend(const Span& span)
{
    const auto from = project(span.poles.front()), to = project(span.poles.back());
    const auto along = to - from;
    const double squared = along.lengthSqrd();
    double most = 0;
    for (std::size_t i = 1; i + 1 < span.poles.size(); ++i) {
        const auto v = project(span.poles[i]) - from;
        const double t = squared > 0 ? std::clamp(v.dotProduct(along) / squared, 0.0, 1.0) : 0;
        most = std::max(most, (v - along * t).length());
    }
    return most;
}

struct CrossingSearch {
    const Span &first, &second;
    const ZrGeVector3d* axis;
    double tolerance;
    std::vector<SpanCrossing>& found;
    const std::size_t before = found.size(); // crossings of other spans
    mutable int pairs = 0;                   // of pieces that were looked at
    mutable int guesses = 0;                 // places that were polished

    // Different curves of their degrees cross a few times, touching pieces may answer a few times more.
    bool lieOnEachOther() const { return found.size() > before + 64; }

    // Least distance from a start nearby: Gauss-Newton on both places.
    void polish(double s, double t) const
    {
        for (int i = 0; i < 30; ++i) {
            const auto gap = across(second.at(t) - first.at(s), axis);
            const auto u = across(first.derivative(s), axis), v = across(second.derivative(t), axis);
            const double uu = u.lengthSqrd(), vv = v.lengthSqrd(), uv = u.dotProduct(v);
            const double determinant = uu * vv - uv * uv;
            double ds = 0, dt = 0;
            if (determinant > 1e-14 * uu * vv) {
                ds = (gap.dotProduct(u) * vv - gap.dotProduct(v) * uv) / determinant;
                dt = (gap.dotProduct(u) * uv - gap.dotProduct(v) * uu) / determinant;
            } else if (uu > 0 && vv > 0) { // they touch: move half the way on each
                ds = gap.dotProduct(u) / uu / 2;
                dt = -gap.dotProduct(v) / vv / 2;
            }
            const double nextS = std::clamp(s + ds, 0.0, 1.0), nextT = std::clamp(t + dt, 0.0, 1.0);
            const double moved = std::fabs(nextS - s) + std::fabs(nextT - t);
            s = nextS;
            t = nextT;
            if (moved < 1e-16)
                break;
        }
        if (across(second.at(t) - first.at(s), axis).length() > tolerance)
            return;
        for (const auto& old : found)
            if (across(first.at(old.first) - first.at(s), axis).length() <= 2 * tolerance &&
                across(second.at(old.second) - second.at(t), axis).length() <= 2 * tolerance)
                return;
        found.push_back({s, t});
    }

    bool mayMeet(const Span& a, const Span& b) const
    {
        if (!axis) {
            auto box = a.polesBox();
            return !box.swell(tolerance).isDisjoint(b.polesBox());
        }
        // Two directions across the axis are enough.
        const auto u = axis->perpVector(), v = axis->crossProduct(u);
        for (const auto& direction : {u, v}) {
            double low[2] = {HUGE_VAL, HUGE_VAL}, high[2] = {-HUGE_VAL, -HUGE_VAL};
            const Span* const both[2] = {&a, &b};
            for (int i = 0; i < 2; ++i)
                for (const auto& pole : both[i]->poles) {
                    const double place = project(pole).asVector().dotProduct(direction);
                    low[i] = std::min(low[i], place);
                    high[i] = std::max(high[i], place);
                }
            if (low[0] > high[1] + tolerance || low[1] > high[0] + tolerance)
                return false;
        }
        return true;
    }

    void search(const Span& a, const Span& b, double s1, double s2, double t1, double t2, int depth) const
    {
        constexpr int deepest = 40;
        constexpr int mostPairs = 20'000; // far out, rounding would let them go on for ever
        constexpr int mostGuesses = 512;  // side by side, barely apart: there is a crossing nowhere
        if (++pairs > mostPairs || guesses > mostGuesses || lieOnEachOther() || !mayMeet(a, b))
            return;
        const auto size = [](const Span& span) {
            return (project(span.poles.back()) - project(span.poles.front())).length();
        };
        const bool aIsStraight = bend(a) <= 1e-3 * size(a) + tolerance / 4;
        const bool bIsStraight = bend(b) <= 1e-3 * size(b) + tolerance / 4;
        if ((aIsStraight && bIsStraight) || depth >= deepest) {
            ++guesses;
            polish((s1 + s2) / 2, (t1 + t2) / 2);
            return;
        }
        Span left, right;
        if (!aIsStraight && (bIsStraight || size(a) >= size(b))) {
            a.halve(left, right);
            const double middle = (s1 + s2) / 2;
            search(left, b, s1, middle, t1, t2, depth + 1);
            search(right, b, middle, s2, t1, t2, depth + 1);
        } else {
            b.halve(left, right);
            const double middle = (t1 + t2) / 2;
            search(a, left, s1, s2, t1, middle, depth + 1);
            search(a, right, s1, s2, middle, t2, depth + 1);
        }
    }
};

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
    return project(mix(a, b, s));
}

ZrGeVector3d Span::derivative(double s) const
{
    Pole a, b;
    lastTwo(poles, s, a, b);
    const auto p = mix(a, b, s);
    const double n = degree();
    const double dw = n * (b.w - a.w);
    return ZrGeVector3d(n * (b.x - a.x) - p.x / p.w * dw, n * (b.y - a.y) - p.y / p.w * dw,
                        n * (b.z - a.z) - p.z / p.w * dw) /
           p.w;
}

void Span::halve(Span& left, Span& right) const
{
    right.poles = poles;
    left.poles.resize(poles.size());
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
        box.extend(project(pole));
    return box;
}

ZrGeBoundBlock3d Span::box() const
{
    ZrGeBoundBlock3d box(project(poles.front()), project(poles.back()));
    if (degree() < 2)
        return box;
    const auto w = coordinate(&Pole::w);
    for (const auto part : {&Pole::x, &Pole::y, &Pole::z}) {
        const auto x = coordinate(part);
        for (const double s : (x.derivative() * w - x * w.derivative()).roots())
            box.extend(at(s));
    }
    return box;
}

std::vector<double> nearestPlaces(const Span& span, const ZrGePoint3d& p, const ZrGeVector3d* axis)
{
    // Relative to the point: large coordinates would lose the small distance. With N = C w - p w the
    // distance is least where N . (N' w - N w') = 0, and where N . N' = 0 if all weights are the same.
    Bernstein x(span.degree()), y(span.degree()), z(span.degree());
    for (int i = 0; i <= span.degree(); ++i) {
        const auto& pole = span.poles[static_cast<std::size_t>(i)];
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
    auto places = sum.roots();
    places.insert(places.begin(), 0.0);
    places.push_back(1.0);
    return places;
}

void crossSpans(const Span& first, const Span& second, const ZrGeVector3d* axis, double tolerance,
                std::vector<SpanCrossing>& found)
{
    const CrossingSearch crossings{first, second, axis, tolerance, found};
    crossings.search(first, second, 0, 1, 0, 1, 0);
    if (crossings.lieOnEachOther())
        found.resize(crossings.before);
}

} // namespace zr
