// Numbers for places, from 0 on: those that are the same to the last bit share one. For thousands of corners
// at once.
#pragma once

#include <bit>
#include <cstdint>
#include <vector>

#include "geometry/points.h"

namespace zr
{
class PlaceNumbers
{
public:
    void expect(std::size_t places)
    {
        m_places.reserve(places);
        if (fullest * places > m_slots.size())
            grow(places);
    }
    std::uint32_t of(const ZrGePoint3d& place)
    {
        if (fullest * m_places.size() >= m_slots.size())
            grow(fullest * (m_places.size() + 1));
        std::uint32_t& slot = slotOf(place);
        if (slot == none) {
            slot = static_cast<std::uint32_t>(m_places.size());
            m_places.push_back(place);
        }
        return slot;
    }
    std::size_t count() const { return m_places.size(); }

private:
    static constexpr std::uint32_t none = UINT32_MAX;
    static constexpr std::size_t fullest = 2; // one of so many slots is taken

    std::uint32_t& slotOf(const ZrGePoint3d& place)
    {
        std::uint64_t hash = 0;
        for (const double each : {place.x, place.y, place.z}) // 0 and -0 are equal
            hash = (hash ^ std::bit_cast<std::uint64_t>(each + 0.)) * 0x9E3779B97F4A7C15;
        const std::size_t mask = m_slots.size() - 1;
        std::size_t at = static_cast<std::size_t>(hash ^ hash >> 32) & mask;
        const auto isOther = [&](const ZrGePoint3d& known) {
            return known.x != place.x || known.y != place.y || known.z != place.z;
        };
        while (m_slots[at] != none && isOther(m_places[m_slots[at]]))
            at = (at + 1) & mask;
        return m_slots[at];
    }
    void grow(std::size_t places)
    {
        m_slots.assign(std::bit_ceil(fullest * places + 1), none);
        for (std::uint32_t i = 0; i < m_places.size(); ++i)
            slotOf(m_places[i]) = i;
    }

    std::vector<std::uint32_t> m_slots; // a power of two
    std::vector<ZrGePoint3d> m_places;
};
} // namespace zr
