// Parallel lines with whole numbers, cut by closed edges, and the dashes along them.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

namespace zr
{

// From 2^53 on the next number is the same one, so nothing can be counted there. Also for values that are no
// numbers.
inline bool canCount(double from, double to)
{
    constexpr double highest = 1e15;
    return from > -highest && to < highest;
}

// Counted in lines, where a corner lies. One that stands on a line does so whatever errors of rounding say:
// else areas would lose that line, or get it, when they are moved.
inline constexpr double onLine = 1e-7; // of the way from one line to the next
inline double numberAt(double number, double onIt = onLine)
{
    const double line = std::round(number);
    return std::fabs(number - line) < onIt ? line : number;
}

// Places along a line that are no farther apart are the same one.
inline double roundingAt(double place)
{
    return 1e-12 * (1 + std::fabs(place));
}

struct LineCrossing {
    std::int64_t line;
    double t;  // along the line
    bool cuts; // by an edge whose inside is taken out

    bool operator<(const LineCrossing& c) const { return line != c.line ? line < c.line : t < c.t; }
};

// take(line, from, to) for each stretch that an odd number of edges surrounds and no cutting one. Areas that
// touch are one to a line.
template <class Take> void forEachStretch(std::vector<LineCrossing>& crossings, const Take& take)
{
    constexpr double touching = 1e-6;
    std::sort(crossings.begin(), crossings.end());
    bool inside = false, cut = false, hasEnded = false;
    double from = 0, to = 0;
    std::int64_t line = 0;
    const auto finish = [&] {
        if (hasEnded)
            take(line, from, to);
        hasEnded = false;
    };
    for (const LineCrossing& crossing : crossings) {
        if (crossing.line != line) {
            finish();
            inside = cut = false;
        }
        line = crossing.line;
        const bool wasShown = inside && !cut;
        (crossing.cuts ? cut : inside) ^= true;
        const bool isShown = inside && !cut;
        if (isShown && !wasShown && !(hasEnded && crossing.t - to < touching)) {
            finish();
            from = crossing.t;
        }
        const bool hasLength = crossing.t - from > roundingAt(from); // edges may lie on each other
        if (wasShown && !isShown && hasLength) {
            to = crossing.t;
            hasEnded = true;
        }
    }
    finish();
}

// Lengths that come again and again: above 0 drawn, below 0 left out, 0 a dot. Borrowed.
struct DashPattern {
    explicit DashPattern(const std::vector<double>& lengths) : lengths(lengths)
    {
        for (const double length : lengths) {
            period += std::fabs(length);
            drawn += std::max(length, 0.0);
        }
    }

    const std::vector<double>& lengths;
    double period = 0, drawn = 0;

    // take(start, end) for each dash of a stretch that comes near the part that is seen. One that only
    // touches the stretch isn't a dot, nor a line that nobody sees: files have rounded patterns.
    template <class Take>
    void cut(double from, double to, double seenFrom, double seenTo, const Take& take) const
    {
        constexpr double touching = 1e-5; // of the dash
        const double first = std::floor(std::max(from, seenFrom) / period), end = std::min(to, seenTo);
        double at = first * period;
        while (canCount(first, end / period) && at < end)
            for (const double length : lengths) {
                const double start = std::max(at, from), stop = std::min(at + length, to);
                const double least = std::max(touching * length, roundingAt(start));
                if (length > 0 ? stop - start > least : length == 0 && stop >= start)
                    take(start, stop);
                at += std::fabs(length);
            }
    }
};

} // namespace zr
