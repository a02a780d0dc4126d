// Places of a net that are the same but for rounding.
#pragma once

#include <algorithm>
#include <cmath>

#include "geometry/curve_net.h"

namespace zr
{

// Where rounding decides what is the same place, a little more counts as that, else less. More comes first:
// in doubt, corners are closed.
constexpr double toleranceSteps[] = {1, 32, 1. / 32, 1. / 1024};

class CurveNet::Nodes
{
public:
    Nodes(std::vector<Node>& nodes, double allowed) : m_nodes(nodes), m_allowed(allowed) {}

    std::size_t at(ZrGePoint2d place)
    {
        if (const std::size_t known = find(place, m_allowed); known != free)
            return known;
        constexpr double clear = 4;
        m_isCrowded = m_isCrowded || find(place, clear * m_allowed) != free;
        return add(place);
    }
    // Some lie so close that chance decides which are one.
    bool isCrowded() const { return m_isCrowded; }

private:
    struct Cell { // whole numbers
        double x, y;
    };
    static constexpr std::size_t free = static_cast<std::size_t>(-1);

    std::size_t find(ZrGePoint2d place, double reach) const
    {
        const Cell from = cell({place.x - reach, place.y - reach}),
                   to = cell({place.x + reach, place.y + reach});
        for (double x = from.x; x <= to.x; ++x)
            for (double y = from.y; y <= to.y; ++y)
                for (std::size_t slot = firstSlot({x, y}); m_slots[slot] != free; slot = after(slot))
                    if (m_nodes[m_slots[slot]].place.distanceTo(place) <= reach)
                        return m_slots[slot];
        return free;
    }

    Cell cell(ZrGePoint2d place) const
    {
        constexpr double size = 8, most = 1e15; // beyond, numbers have no such steps
        const auto number = [&](double at) {
            return std::floor(std::clamp(at / m_allowed / size, -most, most));
        };
        return {number(place.x), number(place.y)};
    }

    // Nodes of a cell stand from there on, perhaps among those of others, up to a free slot.
    std::size_t firstSlot(const Cell& cell) const
    {
        const auto number = [](double at) { return static_cast<std::size_t>(static_cast<long long>(at)); };
        const std::size_t mixed = (number(cell.x) * 0x9E3779B97F4A7C15 + number(cell.y)) * 0xC2B2AE3D27D4EB4F;
        return mixed >> 20 & (m_slots.size() - 1);
    }
    std::size_t after(std::size_t slot) const { return (slot + 1) & (m_slots.size() - 1); }

    std::size_t add(ZrGePoint2d place)
    {
        constexpr std::size_t usual = 4; // ways that leave a crossing
        m_nodes.push_back({place, {}});
        m_nodes.back().leaving.reserve(usual);
        if (2 * m_nodes.size() > m_slots.size())
            grow();
        else
            enter(m_nodes.size() - 1);
        return m_nodes.size() - 1;
    }
    void grow()
    {
        m_slots.assign(2 * m_slots.size(), free);
        for (std::size_t node = 0; node < m_nodes.size(); ++node)
            enter(node);
    }
    void enter(std::size_t node)
    {
        std::size_t slot = firstSlot(cell(m_nodes[node].place));
        while (m_slots[slot] != free)
            slot = after(slot);
        m_slots[slot] = node;
    }

    std::vector<Node>& m_nodes;
    const double m_allowed;
    bool m_isCrowded = false;
    std::vector<std::size_t> m_slots = std::vector<std::size_t>(64, free); // a power of two
};

} // namespace zr
