/*
 * Turns closed loops into triangles and quadrilaterals by sweeping upwards over the heights of
 * their corners. In the band between two heights the crossing edges are sorted from left to right
 * and taken in pairs. A pair that goes on into the next band stays open, and close() makes a piece
 * of it where it ends.
 */
#include "graphics/text_pieces.h"

#include <algorithm>

namespace zr
{

namespace
{

// A side that isn't level, with low.y less than high.y.
struct Edge {
    ZrGePoint2d low, high;

    double at(double y) const
    {
        // The ends give back the corner itself, not a computed value, so that close() can
        // recognise coinciding corners by plain equality.
        if (y == low.y || high.y == low.y)
            return low.x;
        return y == high.y ? high.x : low.x + (high.x - low.x) * (y - low.y) / (high.y - low.y);
    }
};

struct Pair { // the space between two edges, open upwards
    const Edge *left, *right;
    double from;
};

std::vector<ZrGePoint2d> close(const Pair& pair, double to)
{
    std::vector<ZrGePoint2d> piece{{pair.left->at(pair.from), pair.from},
                                   {pair.right->at(pair.from), pair.from},
                                   {pair.right->at(to), to},
                                   {pair.left->at(to), to}};
    const auto same = [](ZrGePoint2d a, ZrGePoint2d b) { return a.x == b.x && a.y == b.y; };
    // Where both edges meet in a tip two corners coincide, and dropping one leaves a triangle.
    piece.erase(std::unique(piece.begin(), piece.end(), same), piece.end());
    if (piece.size() > 1 && same(piece.front(), piece.back()))
        piece.pop_back();
    return piece;
}

} // namespace

// Goes up from corner to corner. A piece grows as long as it lies between the same two edges.
std::vector<std::vector<ZrGePoint2d>> fillPieces(const std::vector<std::vector<ZrGePoint2d>>& loops)
{
    std::vector<Edge> edges;
    std::vector<double> levels;
    for (const auto& loop : loops)
        for (std::size_t i = 0; i < loop.size(); ++i) {
            const ZrGePoint2d &a = loop[i], &b = loop[(i + 1) % loop.size()];
            // Level sides yield a height but no edge, since no band can cross them.
            levels.push_back(a.y);
            if (a.y != b.y)
                edges.push_back(a.y < b.y ? Edge{a, b} : Edge{b, a});
        }
    std::sort(levels.begin(), levels.end());
    if (levels.empty())
        return {};
    // Between corners that differ by rounding alone no two edges could be told apart.
    const double rounding = (levels.back() - levels.front()) * 1e-9;
    // Heights from 0 to 1000 count as one if they are within 0.000001 of each other.
    levels.erase(
        std::unique(levels.begin(), levels.end(), [=](double a, double b) { return b - a <= rounding; }),
        levels.end());

    std::vector<std::vector<ZrGePoint2d>> pieces;
    std::vector<Pair> open;
    for (std::size_t i = 0; i < levels.size(); ++i) {
        std::vector<const Edge*> crossed;
        // No corner lies halfway between two levels, so the order of the edges is clear there. The
        // last level has no band above it: nothing is crossed, and all pairs still open get
        // closed.
        const double middle = i + 1 < levels.size() ? (levels[i] + levels[i + 1]) / 2 : 0;
        if (i + 1 < levels.size())
            for (const Edge& edge : edges)
                if (edge.low.y < middle && edge.high.y > middle)
                    crossed.push_back(&edge);
        std::sort(crossed.begin(), crossed.end(),
                  [&](const Edge* a, const Edge* b) { return a->at(middle) < b->at(middle); });
        std::vector<Pair> next;
        // With a hole the order is outer, inner, inner, outer, so pairing the first with the
        // second and the third with the fourth leaves the hole empty.
        for (std::size_t j = 0; j + 1 < crossed.size(); j += 2) {
            // Comparing addresses works because edges no longer grows at this point.
            const auto grown = std::find_if(open.begin(), open.end(), [&](const Pair& pair) {
                return pair.left == crossed[j] && pair.right == crossed[j + 1];
            });
            next.push_back({crossed[j], crossed[j + 1], grown == open.end() ? levels[i] : grown->from});
            if (grown != open.end())
                open.erase(grown);
        }
        for (const Pair& pair : open)
            pieces.push_back(close(pair, levels[i]));
        open = std::move(next);
    }
    return pieces;
}

} // namespace zr
