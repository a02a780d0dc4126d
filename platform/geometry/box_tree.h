// Finds boxes that overlap others, among very many that don't change.
#pragma once

#include <algorithm>
#include <cstdint>
#include <numeric>
#include <vector>

#include "geometry/points.h"

namespace zr
{

// A box in the plane with its edges included: boxes that merely touch do meet, and a box contains
// itself.
struct FlatBox {
    ZrGePoint2d min, max;

    // Takes any two opposite corners, or the same point twice for a box without size.
    static FlatBox around(ZrGePoint2d p, ZrGePoint2d q)
    {
        return {{std::min(p.x, q.x), std::min(p.y, q.y)}, {std::max(p.x, q.x), std::max(p.y, q.y)}};
    }
    bool meets(const FlatBox& other) const
    {
        return min.x <= other.max.x && other.min.x <= max.x && min.y <= other.max.y && other.min.y <= max.y;
    }
    bool contains(const FlatBox& other) const
    {
        return min.x <= other.min.x && other.max.x <= max.x && min.y <= other.min.y && other.max.y <= max.y;
    }
    void extend(const FlatBox& other)
    {
        min = {std::min(min.x, other.min.x), std::min(min.y, other.min.y)};
        max = {std::max(max.x, other.max.x), std::max(max.y, other.max.y)};
    }
    // A negative distance shrinks the box. Nothing stops at the middle, so it suits only boxes at
    // least twice that distance wide and high.
    void swell(double distance)
    {
        min = {min.x - distance, min.y - distance};
        max = {max.x + distance, max.y + distance};
    }
};

// A tree over a fixed set of boxes. The boxes stay where they were given, so their numbers remain
// the caller's; only m_order is rearranged, and each node stands for a stretch of it. Nodes lie in
// one vector, each followed by its first half and then its second.
class BoxTree
{
public:
    // m_order takes its size from m_boxes after the move, so m_boxes must be declared before it.
    // Numbers are kept in 32 bits, which limits the count of boxes.
    explicit BoxTree(std::vector<FlatBox> boxes) : m_boxes(std::move(boxes)), m_order(m_boxes.size())
    {
        std::iota(m_order.begin(), m_order.end(), 0u);
        // build reads the first box of its range, so it can't be called for an empty one.
        if (!m_order.empty())
            build(0, static_cast<std::uint32_t>(m_order.size()));
    }

    const FlatBox& box(std::size_t i) const { return m_boxes[i]; }

    // Hands on the number of each box that overlaps this one.
    template <class Visit> void visit(const FlatBox& searched, const Visit& visit) const
    {
        // Goes through the nodes in order and needs no stack. A node that misses is left by its
        // next, past all it holds; otherwise the following index is its first half or, behind a
        // leaf, the next branch. With 20 boxes the root is 0, its halves are 1 and 4, and a miss
        // at 1 leads straight to 4.
        for (std::uint32_t node = 0; node < m_nodes.size();) {
            const Node& here = m_nodes[node];
            if (!here.box.meets(searched)) {
                node = here.next;
                continue;
            }
            if (here.isLeaf)
                for (std::uint32_t i = here.first; i < here.last; ++i)
                    if (m_boxes[m_order[i]].meets(searched))
                        visit(static_cast<std::size_t>(m_order[i]));
            ++node;
        }
    }

    // Hands on the numbers of any two that overlap, until the answer is false.
    template <class Visit> void visitPairs(const Visit& visit) const
    {
        if (!m_nodes.empty())
            visitPairs(0, 0, visit);
    }

private:
    struct Node { // its sons follow it
        FlatBox box;
        // From first up to, but without, last.
        std::uint32_t first, last; // of the order
        std::uint32_t next;        // behind all that it holds
        bool isLeaf;
    };

    // Compares all boxes of one node with those of another; false means that the visitor wants no
    // more, and ends every level.
    template <class Visit> bool visitPairs(std::uint32_t a, std::uint32_t b, const Visit& visit) const
    {
        const Node &one = m_nodes[a], &other = m_nodes[b];
        if (!one.box.meets(other.box))
            return true;
        if (one.isLeaf && other.isLeaf) {
            // Within a single leaf j starts behind i, so no box meets itself and no pair comes
            // twice.
            for (std::uint32_t i = one.first; i < one.last; ++i)
                for (std::uint32_t j = a == b ? i + 1 : other.first; j < other.last; ++j)
                    if (m_boxes[m_order[i]].meets(m_boxes[m_order[j]]) &&
                        !visit(std::size_t{m_order[i]}, std::size_t{m_order[j]}))
                        return false;
            return true;
        }
        // Halves the node with more boxes, but never a leaf; two leaves were dealt with above.
        const bool isFirstHalved =
            other.isLeaf || (!one.isLeaf && one.last - one.first >= other.last - other.first);
        // The first half stands right behind its node, and the second where the first one ends.
        const std::uint32_t lower = (isFirstHalved ? a : b) + 1, upper = m_nodes[lower].next;
        // A node against itself gives three cases. Upper against lower is left out, as it would
        // repeat the pairs of lower against upper.
        if (a == b)
            return visitPairs(lower, lower, visit) && visitPairs(lower, upper, visit) &&
                   visitPairs(upper, upper, visit);
        const std::uint32_t whole = isFirstHalved ? b : a;
        return visitPairs(lower, whole, visit) && visitPairs(upper, whole, visit);
    }

    // Halves what lies along the longer side, by the middles of the boxes.
    void build(std::uint32_t first, std::uint32_t last)
    {
        constexpr std::uint32_t most = 8;
        // The box of the middles, not that of the boxes, decides the side to halve, so one very
        // long box doesn't sway it.
        FlatBox all = m_boxes[m_order[first]], middles = FlatBox::around(middle(first), middle(first));
        for (std::uint32_t i = first; i < last; ++i) {
            all.extend(m_boxes[m_order[i]]);
            middles.extend({middle(i), middle(i)});
        }
        const std::size_t node = m_nodes.size();
        // next isn't known until both halves are built, so 0 holds its place until the end. The
        // node is reached by index, because growing the vector may move it.
        m_nodes.push_back({all, first, last, 0, last - first <= most});
        if (!m_nodes[node].isLeaf) {
            const bool alongY = middles.max.y - middles.min.y > middles.max.x - middles.min.x;
            const auto from = m_order.begin();
            const std::uint32_t half = first + (last - first) / 2;
            // Only parts the smaller middles from the larger, without sorting either side. The sum
            // of both edges is twice the middle and orders the same way. Halving by count ends
            // even if all middles are equal: 9 boxes give leaves of 4 and 5.
            std::nth_element(from + first, from + half, from + last, [&](std::uint32_t a, std::uint32_t b) {
                const FlatBox &one = m_boxes[a], &other = m_boxes[b];
                return alongY ? one.min.y + one.max.y < other.min.y + other.max.y
                              : one.min.x + one.max.x < other.min.x + other.max.x;
            });
            build(first, half);
            build(half, last);
        }
        m_nodes[node].next = static_cast<std::uint32_t>(m_nodes.size());
    }
    // Takes a place in the order, not the number of a box.
    ZrGePoint2d middle(std::uint32_t i) const
    {
        const FlatBox& box = m_boxes[m_order[i]];
        return {(box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2};
    }

    std::vector<FlatBox> m_boxes;
    std::vector<std::uint32_t> m_order;
    std::vector<Node> m_nodes;
};

} // namespace zr
