#include "regeneration/silhouette.h"

#include <cmath>
#include <utility>

// Facets of one face run round the same way, and have the same corners to the last bit.
void Silhouette::addFacet(const std::vector<ZrGePoint3d>& seen)
{
    constexpr std::size_t corners = 3;
    constexpr double onEdge = 1e-6; // both of its borders are outlines then, and the nearer one is seen
    if (seen.size() != corners)
        return;
    const ZrGeVector3d normal = (seen[1] - seen[0]).crossProduct(seen[2] - seen[0]);
    const Side side = std::abs(normal.z) <= onEdge * normal.length() ? Side::OnEdge
                      : normal.z > 0                                 ? Side::One
                                                                     : Side::Other;
    for (std::size_t i = 0; i < corners; ++i) {
        const ZrGePoint3d &a = seen[i], &b = seen[(i + 1) % corners];
        std::array<Corner, 2> border{Corner{a.x, a.y, a.z}, Corner{b.x, b.y, b.z}};
        if (border[1] < border[0])
            std::swap(border[0], border[1]);
        const auto [found, isNew] = m_borders.try_emplace(border, side);
        if (!isNew && found->second != side)
            m_lines.push_back({a, b});
    }
}

std::vector<glineseg> Silhouette::take()
{
    m_borders.clear();
    return std::exchange(m_lines, {});
}
