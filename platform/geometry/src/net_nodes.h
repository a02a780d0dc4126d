// Places of a net that are the same but for rounding.
#pragma once

#include <cmath>
#include <unordered_map>

#include "geometry/curve_net.h"

namespace zr
{

class CurveNet::Nodes
{
public:
    Nodes(std::vector<Node>& nodes, double allowed) : m_nodes(nodes), m_allowed(allowed) {}

    std::size_t at(ZrGePoint2d place)
    {
        const Cell from = cell({place.x - m_allowed, place.y - m_allowed}),
                   to = cell({place.x + m_allowed, place.y + m_allowed});
        for (long long x = from.x; x <= to.x; ++x)
            for (long long y = from.y; y <= to.y; ++y)
                if (const auto found = m_cells.find(Cell{x, y}); found != m_cells.end())
                    for (const std::size_t node : found->second)
                        if (m_nodes[node].place.distanceTo(place) <= m_allowed)
                            return node;
        m_cells[cell(place)].push_back(m_nodes.size());
        m_nodes.push_back({place, {}});
        return m_nodes.size() - 1;
    }

private:
    struct Cell {
        long long x, y;
        bool operator==(const Cell&) const = default;
    };
    struct CellHash {
        std::size_t operator()(const Cell& cell) const
        {
            return (static_cast<std::size_t>(cell.x) * 0x9E3779B97F4A7C15 +
                    static_cast<std::size_t>(cell.y)) *
                       0xC2B2AE3D27D4EB4F >>
                   16;
        }
    };
    Cell cell(ZrGePoint2d place) const
    {
        constexpr double size = 8, most = 1e15; // beyond, numbers have no such steps
        const auto number = [&](double at) {
            return static_cast<long long>(std::floor(std::clamp(at / m_allowed / size, -most, most)));
        };
        return {number(place.x), number(place.y)};
    }

    std::vector<Node>& m_nodes;
    const double m_allowed;
    std::unordered_map<Cell, std::vector<std::size_t>, CellHash> m_cells;
};

} // namespace zr
