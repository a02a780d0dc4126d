#include "regeneration/silhouette.h"

#include <algorithm>
#include <bit>
#include <map>
#include <utility>

// Across the line from a to b, away from both points: both lie on the same side, one of them perhaps on it.
static ZrGeVector3d awayFrom(const ZrGePoint3d& a, const ZrGePoint3d& b, const ZrGePoint3d& one,
                             const ZrGePoint3d& other)
{
    const ZrGeVector3d way = b - a, across(way.y, -way.x, 0);
    const double length = across.length();
    const double side = across.dotProduct(one - a) + across.dotProduct(other - a);
    return length > 0 ? across * ((side > 0 ? -1 : 1) / length) : across;
}

std::size_t Silhouette::BorderHash::operator()(const Border& border) const
{
    constexpr std::uint64_t factor = 0x9E3779B97F4A7C15;
    std::uint64_t hash = 0;
    for (const Corner& corner : border)
        for (const double each : corner) {
            hash = (hash ^ std::bit_cast<std::uint64_t>(each + 0.)) * factor; // -0 is 0
            hash ^= hash >> 32;
        }
    return hash;
}

Silhouette::Border Silhouette::borderOf(const std::vector<ZrGePoint3d>& seen, std::size_t i)
{
    const ZrGePoint3d &a = seen[i], &b = seen[(i + 1) % seen.size()];
    Border border{Corner{a.x, a.y, a.z}, Corner{b.x, b.y, b.z}};
    if (border[1] < border[0])
        std::swap(border[0], border[1]);
    return border;
}

// Facets of one face run round the same way, and have the same corners to the last bit.
void Silhouette::addFacet(const std::vector<ZrGePoint3d>& seen, bool isOfPlane)
{
    constexpr double onEdge = 1e-6; // such facets turn away all together: they give one line, not two
    constexpr double straight = 1e-9;
    const ZrGeVector3d one = seen[1] - seen[0], other = seen[2] - seen[0], normal = one.crossProduct(other);
    if (normal.length() <= straight * std::max(one.lengthSqrd(), other.lengthSqrd()))
        m_slivers.push_back(seen);
    else
        addBorders(seen, normal.z > onEdge * normal.length(), isOfPlane);
}

void Silhouette::addBorders(const std::vector<ZrGePoint3d>& seen, bool facesEye, bool isOfPlane)
{
    const std::size_t corners = seen.size();
    for (std::size_t i = 0; i < corners; ++i) {
        const ZrGePoint3d &a = seen[i], &b = seen[(i + 1) % corners];
        const Facet facet{facesEye, isOfPlane, seen[(i + 2) % corners]};
        const auto [found, isNew] = m_borders.try_emplace(borderOf(seen, i), facet);
        if (isNew || found->second.facesEye == facesEye || found->second.isOfPlane || isOfPlane)
            continue;
        m_lines.push_back({{a, b}, awayFrom(a, b, found->second.third, facet.third)});
    }
}

// Facets whose corners lie in one line face nowhere. They go with any neighbour: should the others turn away,
// the outline runs along their other side, which is the same line.
void Silhouette::addSlivers()
{
    for (const std::vector<ZrGePoint3d>& seen : m_slivers) {
        for (std::size_t i = 0; i < seen.size(); ++i) {
            const auto neighbour = m_borders.find(borderOf(seen, i));
            if (neighbour == m_borders.end())
                continue;
            addBorders(seen, neighbour->second.facesEye, neighbour->second.isOfPlane);
            break;
        }
    }
    m_slivers.clear();
}

// Each goes on where the one before it ends, as far as there is one that does.
std::vector<Silhouette::Line> Silhouette::take()
{
    addSlivers();
    m_borders.clear();
    const auto keyOf = [](const ZrGePoint3d& p) { return Corner{p.x, p.y, p.z}; };
    std::multimap<Corner, std::size_t> ends;
    for (std::size_t i = 0; i < m_lines.size(); ++i) {
        ends.emplace(keyOf(m_lines[i].line.from), i);
        ends.emplace(keyOf(m_lines[i].line.to), i);
    }
    std::vector<Line> ordered;
    std::vector<bool> isTaken(m_lines.size());
    const auto takeOne = [&](std::size_t i) {
        isTaken[i] = true;
        ordered.push_back(m_lines[i]);
    };
    const auto goOn = [&] {
        const ZrGePoint3d end = ordered.back().line.to;
        const auto [first, last] = ends.equal_range(keyOf(end));
        const auto next = std::find_if(first, last, [&](const auto& each) { return !isTaken[each.second]; });
        if (next == last)
            return false;
        takeOne(next->second);
        if (glineseg& line = ordered.back().line; line.from != end)
            std::swap(line.from, line.to);
        return true;
    };
    for (std::size_t i = 0; i < m_lines.size(); ++i) {
        if (isTaken[i])
            continue;
        takeOne(i);
        while (goOn())
            ;
    }
    m_lines.clear();
    return ordered;
}
