// Where two pieces of higher degree meet: they are halved until they are nearly straight.
#include <algorithm>
#include <cmath>

#include "geometry/src/span_crossings.h"

namespace zr
{

namespace
{

// How far the inner poles leave the chord: below the tolerance the piece is a line segment.
double bend(const Span& span)
{
    const auto from = span.poles.front().point(), to = span.poles.back().point();
    const auto along = to - from;
    const double squared = along.lengthSqrd();
    double most = 0;
    for (std::size_t i = 1; i + 1 < span.poles.size(); ++i) {
        const auto v = span.poles[i].point() - from;
        const double t = squared > 0 ? std::clamp(v.dotProduct(along) / squared, 0.0, 1.0) : 0;
        most = std::max(most, (v - along * t).length());
    }
    return most;
}

struct Search {
    const Span &first, &second;
    const ZrGeVector3d* axis;
    double tolerance;
    std::vector<SpanCrossing>& found;
    const std::size_t before = found.size(); // crossings of other spans
    mutable int pairs = 0;                   // of pieces that were looked at
    mutable int guesses = 0;                 // places that were polished
    mutable bool isStretchSought = false;
    mutable std::vector<SpanCrossing> stretch = {}; // both ends of where they lie on each other, if they do

    // Different curves of their degrees cross a few times, touching pieces may answer a few times more.
    bool lieOnEachOther() const { return !stretch.empty() || found.size() > before + 64; }

    bool areParallel(double s, double t) const
    {
        constexpr double nearly = 1e-6;
        const auto u = across(first.derivative(s), axis), v = across(second.derivative(t), axis);
        return u.crossProduct(v).length() <= nearly * u.length() * v.length();
    }

    double gapBetween(double s, double t) const { return across(second.at(t) - first.at(s), axis).length(); }
    double nearestTo(const Span& span, const ZrGePoint3d& point) const
    {
        const std::vector<double> places = nearestPlaces(span, point, axis);
        return *std::ranges::min_element(
            places, {}, [&](double place) { return across(span.at(place) - point, axis).lengthSqrd(); });
    }

    // It begins and ends at an end of one of them.
    void seekStretch() const
    {
        isStretchSought = true;
        std::vector<SpanCrossing> ends;
        for (const double end : {0.0, 1.0}) {
            ends.push_back({end, nearestTo(second, first.at(end)), SpanCrossing::BeginsToLieOn});
            ends.push_back({nearestTo(first, second.at(end)), end, SpanCrossing::BeginsToLieOn});
        }
        std::erase_if(
            ends, [&](const SpanCrossing& each) { return gapBetween(each.first, each.second) > tolerance; });
        if (ends.empty())
            return;
        const auto [from, to] = std::ranges::minmax(ends, {}, &SpanCrossing::first);
        if (across(first.at(to.first) - first.at(from.first), axis).length() <= 4 * tolerance)
            return;                                               // one goes on where the other ends
        const int samples = first.degree() * second.degree() + 1; // others meet less often
        for (int i = 1; i <= samples; ++i) {
            const double place = from.first + (to.first - from.first) * i / (samples + 1);
            if (gapBetween(place, nearestTo(second, first.at(place))) > tolerance)
                return;
        }
        stretch = {from, to};
    }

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
        if (gapBetween(s, t) > tolerance)
            return;
        if (!isStretchSought && areParallel(s, t))
            seekStretch();
        for (const auto& old : found)
            if (across(first.at(old.first) - first.at(s), axis).length() <= 2 * tolerance &&
                across(second.at(old.second) - second.at(t), axis).length() <= 2 * tolerance)
                return;
        found.push_back({s, t});
    }

    void search(const Span& a, const Span& b, double s1, double s2, double t1, double t2, int depth) const
    {
        constexpr int deepest = 40;
        constexpr int mostPairs = 20'000; // far out, rounding would let them go on for ever
        constexpr int mostGuesses = 512;  // side by side, barely apart: there is a crossing nowhere
        if (++pairs > mostPairs || guesses > mostGuesses || lieOnEachOther() ||
            !mayMeet(a, b, axis, tolerance))
            return;
        const auto size = [](const Span& span) {
            return (span.poles.back().point() - span.poles.front().point()).length();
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

void searchCrossings(const Span& first, const Span& second, const ZrGeVector3d* axis, double tolerance,
                     std::vector<SpanCrossing>& found)
{
    const Search crossings{first, second, axis, tolerance, found};
    crossings.search(first, second, 0, 1, 0, 1, 0);
    if (crossings.lieOnEachOther())
        found.resize(crossings.before);
    found.insert(found.end(), crossings.stretch.begin(), crossings.stretch.end());
}

} // namespace zr
