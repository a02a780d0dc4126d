/*
 * Fills a polygon with parallel strokes that run to and fro the longer way, and then draws its
 * outline. lflood swaps x and y for tall polygons, so that one scan in rows from the highest down
 * serves both cases. For each row spansAt merges the stretches that addSpans makes from edge
 * crossings. The ends of a stretch keep the index of their edge, by which lflood tells whether the
 * pen can move along that edge to the next row.
 */
#include "modules/geometry/polygon_flood.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <ranges>
#include <vector>

namespace
{
using Point = ZrPoint<int>;

struct Crossing {
    int x;
    std::size_t edge;
};
struct Span {
    Crossing from, to;
};

// Of the inside just above the line, or just below it.
void addSpans(std::span<const Point> corners, int y, bool isAbove, std::vector<Span>& spans)
{
    std::vector<Crossing> crossings;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const auto [low, high] = std::minmax(corners[i], corners[(i + 1) % corners.size()],
                                             [](const Point& a, const Point& b) { return a.y < b.y; });
        // An edge counts at only one of its two ends, so a corner that the outline passes through
        // gives one crossing and the pairs below stay right. Level edges drop out too, which keeps
        // the division from a zero height.
        if (isAbove ? y < low.y || y >= high.y : y <= low.y || y > high.y)
            continue;
        const double share = static_cast<double>(y - low.y) / (high.y - low.y);
        crossings.push_back({static_cast<int>(std::lround(low.x + share * (high.x - low.x))), i});
    }
    std::ranges::sort(crossings, {}, &Crossing::x);
    for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
        spans.push_back({crossings[i], crossings[i + 1]});
}

std::vector<Span> spansAt(std::span<const Point> corners, int y)
{
    std::vector<Span> spans, joined;
    // One side alone would miss level edges: in a square from y 0 to 10, the row at 10 has nothing
    // above it, and only the second call finds the top edge.
    addSpans(corners, y, true, spans);
    addSpans(corners, y, false, spans);
    std::ranges::sort(spans, {}, [](const Span& span) { return span.from.x; });
    for (const Span& span : spans)
        if (joined.empty() || span.from.x > joined.back().to.x)
            joined.push_back(span);
        else if (span.to.x > joined.back().to.x)
            joined.back().to = span.to;
    return joined;
}
} // namespace

void lflood(std::span<const Point> polygon, const Stroke& stroke, const FloodWishes& wishes)
{
    if (polygon.size() < 2)
        return;
    std::vector<Point> corners(polygon.begin(), polygon.end());
    const auto [left, right] = std::ranges::minmax(corners | std::views::transform(&Point::x));
    const auto [low, high] = std::ranges::minmax(corners | std::views::transform(&Point::y));
    const bool isUpright = wishes.aspect * (right - left) < high - low;
    if (isUpright)
        for (Point& corner : corners)
            std::swap(corner.x, corner.y);
    const auto draw = [&](Point from, Point to) {
        isUpright ? stroke({from.y, from.x}, {to.y, to.x}) : stroke(from, to);
    };

    const int last = isUpright ? left : low, step = std::max({wishes.step, wishes.penWidth, 1});
    bool goesRight = false;
    std::optional<std::pair<Point, std::size_t>> pen; // where it is, and on which edge
    // With rows from 10 to 0 and a step of 4 this visits 10, 6 and 2; the outline covers the
    // remaining border.
    for (int y = isUpright ? right : high; y >= last; y -= step) {
        std::vector<Span> spans = spansAt(corners, y);
        if (!goesRight)
            std::ranges::reverse(spans);
        for (const Span& span : spans) {
            const Crossing &from = goesRight ? span.from : span.to, &to = goesRight ? span.to : span.from;
            if (std::abs(to.x - from.x) < wishes.penWidth)
                continue;
            if (wishes.penWidth > 0 && pen && pen->second == from.edge && &span == &spans.front())
                draw(pen->first, {from.x, y});
            draw({from.x, y}, {to.x, y});
            pen = {{to.x, y}, to.edge};
        }
        goesRight ^= !spans.empty();
    }
    for (std::size_t i = 0; i < polygon.size(); ++i)
        stroke(polygon[i], polygon[(i + 1) % polygon.size()]);
}
