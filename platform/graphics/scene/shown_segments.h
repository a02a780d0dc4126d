#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace zr
{

// Which segments each viewport has a list of. A segment may have many lists, and they lie far apart.
class ShownSegments
{
public:
    bool has(int viewport, std::uint32_t segment) const
    {
        const std::size_t place = placeOf(viewport);
        return place < m_viewports.size() && segment < m_viewports[place].segments.size() &&
               m_viewports[place].segments[segment];
    }
    std::size_t count(int viewport) const
    {
        const std::size_t place = placeOf(viewport);
        return place < m_viewports.size() ? m_viewports[place].count : 0;
    }
    void add(int viewport, std::uint32_t segment) // that it hasn't
    {
        const std::size_t place = placeOf(viewport);
        if (place >= m_viewports.size())
            m_viewports.resize(place + 1);
        Shown& shown = m_viewports[place];
        if (segment >= shown.segments.size())
            shown.segments.resize(std::max<std::size_t>(segment + 1, 2 * shown.segments.size()));
        shown.segments[segment] = true;
        ++shown.count;
    }
    void remove(int viewport, std::uint32_t segment) // that it has
    {
        Shown& shown = m_viewports[placeOf(viewport)];
        shown.segments[segment] = false;
        if (--shown.count == 0)
            shown.segments = {};
    }

private:
    struct Shown {
        std::vector<bool> segments;
        std::size_t count = 0;
    };

    static std::size_t placeOf(int viewport) // numbers of lists that are set aside are negative
    {
        return viewport < 0 ? 2 * static_cast<std::size_t>(~viewport) + 1
                            : 2 * static_cast<std::size_t>(viewport);
    }

    std::vector<Shown> m_viewports;
};

} // namespace zr
