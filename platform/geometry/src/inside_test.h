// Whether points lie within closed outlines, for very many points.
#pragma once

#include "geometry/box_tree.h"

namespace zr
{

class InsideTest
{
public:
    using Edge = std::pair<ZrGePoint2d, ZrGePoint2d>;
    explicit InsideTest(std::vector<Edge> edges) : m_edges(std::move(edges)), m_tree(boxesOf(m_edges)) {}

    bool contains(ZrGePoint2d p) const // by an odd number of them
    {
        bool isInside = false;
        // The box is a ray from p towards greater x, so far edges need no test.
        m_tree.visit({p, {__builtin_inf(), p.y}}, [&](std::size_t i) {
            const auto& [a, b] = m_edges[i];
            // The uneven comparison counts a corner between two edges once where the outline
            // passes and rules out level edges, so nothing divides by zero. Edge (0,0)-(4,4) and p
            // (1,2): it crosses at x 2, beyond 1, and flips.
            if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * ((p.y - a.y) / (b.y - a.y)))
                isInside = !isInside;
        });
        return isInside;
    }

private:
    static std::vector<FlatBox> boxesOf(const std::vector<Edge>& edges)
    {
        std::vector<FlatBox> boxes;
        boxes.reserve(edges.size());
        for (const auto& [a, b] : edges)
            boxes.push_back(FlatBox::around(a, b));
        return boxes;
    }

    // Declared before m_tree, which is built from it.
    std::vector<Edge> m_edges;
    BoxTree m_tree;
};

} // namespace zr
