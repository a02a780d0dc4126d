// Which pixels of each row lie inside closed loops.
#pragma once

#include "graphics/window.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <vector>

namespace zr
{

// Calls with first pixel, last pixel and row of each stretch inside. Loops from number cutsFrom on are cut
// out of the others.
template <class Visit>
void forEachSpan(const PixelRect& clip, const std::vector<double>& xy, const std::vector<int>& loopCounts,
                 Visit visit, int cutsFrom = INT_MAX)
{
    struct Edge {
        double x, y, slope; // x at y, and its change a row
        int first, last;    // rows whose centres the edge crosses
        bool cuts;
    };
    std::vector<Edge> edges;
    std::size_t begin = 0;
    for (std::size_t loop = 0; loop < loopCounts.size(); ++loop) {
        const int count = loopCounts[loop];
        for (int i = 0; i < count; ++i) {
            const double* p = &xy[begin + 2 * static_cast<std::size_t>(i)];
            const double* q = &xy[begin + 2 * static_cast<std::size_t>((i + 1) % count)];
            if (p[1] > q[1])
                std::swap(p, q);
            const double first = std::ceil(p[1] - 0.5), last = std::ceil(q[1] - 0.5) - 1;
            if (first > last || last < clip.y1 || first > clip.y2)
                continue;
            edges.push_back({p[0], p[1], (q[0] - p[0]) / (q[1] - p[1]),
                             static_cast<int>(std::max(first, -1e9)), static_cast<int>(std::min(last, 1e9)),
                             static_cast<int>(loop) >= cutsFrom});
        }
        begin += 2 * static_cast<std::size_t>(count);
    }
    std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) { return a.first < b.first; });

    struct Crossing {
        double x;
        bool cuts;
        bool operator<(const Crossing& other) const { return x < other.x; }
    };
    const auto firstPixelFrom = [](double x) { // areas may reach kilometers beyond a window of a millimeter
        constexpr double farthest = 1e9;
        return static_cast<int>(std::ceil(std::clamp(x, -farthest, farthest) - 0.5));
    };
    std::vector<std::size_t> active;
    std::vector<Crossing> crossings;
    std::size_t next = 0;
    for (int y = edges.empty() ? clip.y2 + 1 : std::max(clip.y1, edges.front().first); y <= clip.y2; ++y) {
        while (next < edges.size() && edges[next].first <= y)
            active.push_back(next++);
        std::erase_if(active, [&](std::size_t edge) { return edges[edge].last < y; });
        if (active.empty() && next == edges.size())
            break;
        crossings.clear();
        for (const auto edge : active)
            crossings.push_back(
                {edges[edge].x + (y + 0.5 - edges[edge].y) * edges[edge].slope, edges[edge].cuts});
        std::sort(crossings.begin(), crossings.end());
        bool inside = false, cut = false;
        double from = 0;
        for (const Crossing& crossing : crossings) {
            const bool wasShown = inside && !cut;
            (crossing.cuts ? cut : inside) ^= true;
            const bool isShown = inside && !cut;
            if (isShown && !wasShown)
                from = crossing.x;
            if (wasShown && !isShown)
                visit(firstPixelFrom(from), firstPixelFrom(crossing.x) - 1, y);
        }
    }
}

} // namespace zr
