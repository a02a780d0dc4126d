/*
 * Cuts the area between loops into strips by going upwards through the heights where edges begin,
 * end or cross. Between two neighbouring heights the edges keep their order, so sorting them once
 * for each band and switching two flags from left to right tells which gaps are filled. A gap
 * between the same two edges stays open from band to band and comes out as one strip when it ends.
 */
#include "database/hatch/strips.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

namespace
{

// An edge rises: low lies strictly below high, as edgesOf leaves out level ones. So at never
// divides by zero.
struct Edge {
    ZrGePoint2d low, high;
    bool cuts;

    double at(double y) const { return low.x + (high.x - low.x) * (y - low.y) / (high.y - low.y); }
};

// The lowest first.
std::vector<Edge> edgesOf(const std::vector<zr::CrossingLoop>& loops)
{
    std::vector<Edge> edges;
    for (const zr::CrossingLoop& loop : loops)
        for (std::size_t i = 0; i < loop.outline.size(); ++i) {
            const ZrGePoint2d &a = loop.outline[i], &b = loop.outline[(i + 1) % loop.outline.size()];
            if (a.y != b.y)
                edges.push_back({a.y < b.y ? a : b, a.y < b.y ? b : a, loop.cuts});
        }
    std::ranges::sort(edges, {}, [](const Edge& each) { return each.low.y; });
    return edges;
}

// Where an edge begins or ends, or crosses another one.
std::vector<double> heightsOf(const std::vector<Edge>& edges)
{
    std::vector<double> heights;
    for (std::size_t i = 0; i < edges.size(); ++i) {
        const Edge& one = edges[i];
        heights.insert(heights.end(), {one.low.y, one.high.y});
        // The edges are sorted by their low ends, so the first that begins at or above the top of
        // this one ends the search.
        for (std::size_t k = i + 1; k < edges.size() && edges[k].low.y < one.high.y; ++k) {
            const Edge& other = edges[k];
            const double from = other.low.y, to = std::min(one.high.y, other.high.y);
            const double before = one.at(from) - other.at(from), after = one.at(to) - other.at(to);
            // The gap between the two edges changes its sign where they cross. From -1 at height 0
            // to 3 at height 4 it is zero at height 1.
            if ((before < 0) != (after < 0) && before != after)
                heights.push_back(from + (to - from) * before / (before - after));
        }
    }
    std::ranges::sort(heights);
    const auto rest = std::ranges::unique(heights);
    heights.erase(rest.begin(), rest.end());
    return heights;
}

} // namespace

std::vector<zr::Strip> zr::stripsBetween(const std::vector<CrossingLoop>& loops)
{
    const std::vector<Edge> edges = edgesOf(loops);
    const std::vector<double> heights = heightsOf(edges);
    std::vector<Strip> strips;
    using Sides = std::pair<const Edge*, const Edge*>;
    std::map<Sides, double> open; // from where on it is filled between them
    const double thinnest = heights.empty() ? 0 : 1e-7 * (heights.back() - heights.front());
    const auto end = [&](const Sides& sides, double from, double to) {
        const auto& [left, right] = sides;
        if (to - from < thinnest ||
            std::max(right->at(from) - left->at(from), right->at(to) - left->at(to)) < thinnest)
            return; // of loops that lie beside each other: however thin, it would be seen
        strips.push_back(
            {{{left->at(from), from}, {right->at(from), from}, {right->at(to), to}, {left->at(to), to}}});
    };
    std::vector<const Edge*> here;
    std::size_t next = 0;
    for (std::size_t i = 0; i + 1 < heights.size(); ++i) {
        const double low = heights[i], middle = (low + heights[i + 1]) / 2;
        std::erase_if(here, [&](const Edge* each) { return each->high.y <= low; });
        for (; next < edges.size() && edges[next].low.y <= low; ++next)
            here.push_back(&edges[next]);
        // Measured at mid-height, as edges may meet at either end of the band, where their order
        // would be undecided.
        std::ranges::sort(here, {}, [&](const Edge* each) { return each->at(middle); });
        std::map<Sides, double> filled;
        const Edge* left = nullptr;
        bool isInside = false, isCut = false;
        for (const Edge* const each : here) {
            (each->cuts ? isCut : isInside) ^= true;
            if (isInside && !isCut) {
                left = each;
            } else if (left) {
                const Sides sides(std::exchange(left, nullptr), each);
                const auto before = open.find(sides);
                filled.emplace(sides, before == open.end() ? low : before->second);
            }
        }
        // An upright square with a smaller one cut out of its middle gives four strips: below,
        // left, right and above the hole. The pair of outer edges ends at the hole's lower side
        // and opens again at its upper one.
        for (const auto& [sides, from] : open)
            if (!filled.contains(sides))
                end(sides, from, low);
        open = std::move(filled);
    }
    for (const auto& [sides, from] : open)
        end(sides, from, heights.back());
    return strips;
}
