/*
 * Finds the borders between neighbouring facets of curved surfaces once, then picks from them for
 * each view those where one facet faces the eye and the other doesn't. addSurface() lets a Search
 * match the facets of one surface by the places of their corners; it appends borders, and the
 * facets they need, to the lists of the silhouette. forEachLine() judges each kept facet by the
 * corners as seen, and hands out the lines surface by surface, joined end to end. Borders keep
 * numbers of corners, not places, so the seen corners must come in the same order as those given
 * to addSurface().
 */
#include "regeneration/silhouette.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "geometry/place_numbers.h"

namespace
{
using Corner = std::array<double, 3>;

// An array can be sorted and searched by x, then y, then z; equal means equal to the last bit.
Corner keyOf(const ZrGePoint3d& p)
{
    return {p.x, p.y, p.z};
}

// Across the line from a to b, away from both points: both lie on the same side, one of them perhaps on it.
ZrGeVector3d awayFrom(const ZrGePoint3d& a, const ZrGePoint3d& b, const ZrGePoint3d& one,
                      const ZrGePoint3d& other)
{
    // From 0,0 to 10,0 this gives 0,-10. With one point at 5,3 and the other on the line, the side
    // is -30 + 0, so the sign stays and the result is 0,-1, away from the point. Adding both lets
    // the one off the line decide.
    const ZrGeVector3d way = b - a, across(way.y, -way.x, 0);
    const double length = across.length();
    const double side = across.dotProduct(one - a) + across.dotProduct(other - a);
    // A line seen end-on has no length in the picture: the result is then zero, not of unit
    // length.
    return length > 0 ? across * ((side > 0 ? -1 : 1) / length) : across;
}

// Each goes on where the one before it ends, as far as there is one that does.
std::vector<Silhouette::Line> inOrder(const std::vector<Silhouette::Line>& lines)
{
    // Each line is listed under both of its ends, so that one running the other way is found as
    // well.
    std::vector<std::pair<Corner, std::size_t>> ends;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        ends.emplace_back(keyOf(lines[i].line.from), i);
        ends.emplace_back(keyOf(lines[i].line.to), i);
    }
    std::ranges::sort(ends);
    std::vector<Silhouette::Line> ordered;
    std::vector<bool> isTaken(lines.size());
    const auto takeOne = [&](std::size_t i) {
        isTaken[i] = true;
        ordered.push_back(lines[i]);
    };
    // Adds a line not yet taken that touches the end of the last one, turned round if need be:
    // after A-B, C-B becomes B-C. `aside` stays as it is, for it doesn't depend on the way the
    // line runs. False: the run ends here.
    const auto goOn = [&] {
        const ZrGePoint3d end = ordered.back().line.to;
        const auto there =
            std::ranges::equal_range(ends, keyOf(end), {}, &std::pair<Corner, std::size_t>::first);
        const auto next =
            std::ranges::find_if(there, [&](const auto& each) { return !isTaken[each.second]; });
        if (next == there.end())
            return false;
        takeOne(next->second);
        if (glineseg& line = ordered.back().line; line.from != end)
            std::swap(line.from, line.to);
        return true;
    };
    // Runs grow forwards only. Of B-C, A-B, C-D the first run is B-C, C-D, and A-B follows as a
    // run of its own.
    for (std::size_t i = 0; i < lines.size(); ++i) {
        if (isTaken[i])
            continue;
        takeOne(i);
        while (goOn())
            ;
    }
    return ordered;
}
} // namespace

// Finds the borders of one surface.
class Silhouette::Search
{
public:
    Search(Silhouette& silhouette, std::span<const ZrGePoint3d> corners, std::span<const Facet> facets)
        : m_silhouette(silhouette), m_corners(corners), m_facets(facets), m_kept(facets.size(), none)
    {
    }

    void run()
    {
        // A facet has as many borders as corners, so this is also the most that m_owners can come
        // to hold.
        std::size_t corners = 0;
        for (const Facet& each : m_facets)
            corners += each.cornerCount;
        m_places.expect(corners);
        m_first.reserve(corners);
        m_owners.reserve(corners);
        std::vector<std::uint32_t> slivers;
        // Slivers wait until the borders of the others are known, as they take over the facing of
        // a neighbour. Between the two no border arises then, since both count as the same facet.
        // A sliver that touches no known border is left out.
        for (std::uint32_t i = 0; i < m_facets.size(); ++i)
            if (isSliver(m_facets[i]))
                slivers.push_back(i);
            else
                addBorders(m_facets[i], i, m_facets[i].isOfPlane);
        // They face nowhere, and go with any neighbour: should the others turn away, the outline runs along
        // their other side, which is the same line.
        for (const std::uint32_t each : slivers)
            if (const Owner* const neighbour = neighbourOf(m_facets[each]))
                addBorders(m_facets[each], neighbour->facet, neighbour->isOfPlane);
        // Only a closed surface has an inside, and so dents. An open or tangled one, or one
        // without volume, keeps isDent false.
        if (const double volume = isClosed() ? volumeWithin() : 0; volume != 0)
            markDents(volume < 0);
    }

private:
    static constexpr std::uint32_t none = UINT32_MAX;
    // Borders with the same lower number form a chain through `next`, which starts in m_first at
    // that number. `next` is an index, as the vector may move.
    struct Owner { // the first facet that has a border
        std::uint32_t facet, third;
        std::uint32_t end;  // the higher number of both ends
        std::uint32_t next; // border from the same lower one
        bool isOfPlane;
        bool leadsUp;          // from the lower number
        bool isClosed = false; // the other one runs back along it
    };

    // Goes round: with firstCorner 8 and four corners, 5 gives corner 9.
    static std::uint32_t cornerOf(const Facet& facet, std::uint32_t i)
    {
        return facet.firstCorner + i % facet.cornerCount;
    }
    // The product is the length of one side times the height above it, so the limit goes with
    // size: for sides of about 10 the height may be 0.00000001. Only the first three corners are
    // looked at.
    bool isSliver(const Facet& facet) const
    {
        constexpr double straight = 1e-9;
        const ZrGePoint3d& first = m_corners[facet.firstCorner];
        const ZrGeVector3d one = m_corners[facet.firstCorner + 1] - first,
                           other = m_corners[facet.firstCorner + 2] - first;
        return one.crossProduct(other).length() <= straight * std::max(one.lengthSqrd(), other.lengthSqrd());
    }
    // Sets m_numbers for endsOf(), which speaks of the facet numbered last. Places that are new
    // get an empty chain; known ones keep theirs.
    void number(const Facet& facet)
    {
        m_numbers.clear();
        for (std::uint32_t i = 0; i < facet.cornerCount; ++i)
            m_numbers.push_back(m_places.of(m_corners[facet.firstCorner + i]));
        m_first.resize(m_places.count(), none);
    }
    std::pair<std::uint32_t, std::uint32_t> endsOf(std::size_t i) const // of the numbered facet's border
    {
        // The lower number comes first, so 7 to 3 and 3 to 7 are the same border.
        return std::minmax({m_numbers[i], m_numbers[(i + 1) % m_numbers.size()]});
    }
    // The pointer is good until the next border is added to m_owners.
    Owner* find(const std::pair<std::uint32_t, std::uint32_t>& ends)
    {
        std::uint32_t at = m_first[ends.first];
        while (at != none && m_owners[at].end != ends.second)
            at = m_owners[at].next;
        return at == none ? nullptr : &m_owners[at];
    }
    const Owner* neighbourOf(const Facet& facet)
    {
        number(facet);
        for (std::size_t i = 0; i < m_numbers.size(); ++i)
            if (const Owner* const found = find(endsOf(i)))
                return found;
        return nullptr;
    }
    // The first facet at a border becomes its owner, the next one makes a border of the silhouette
    // with it. None is made if either belongs to a plane, as there is an edge there already, or if
    // both have the same facing. `facing` is the facet itself, but for a sliver its neighbour.
    void addBorders(const Facet& facet, std::uint32_t facing, bool isOfPlane)
    {
        number(facet);
        for (std::uint32_t i = 0; i < facet.cornerCount; ++i) {
            const auto ends = endsOf(i);
            // The corner after the border's end; in a triangle it is the one opposite. awayFrom()
            // tells by it on which side the facet lies.
            const std::uint32_t third = cornerOf(facet, i + 2);
            const bool leadsUp = m_numbers[i] == ends.first;
            Owner* const first = find(ends);
            if (first) {
                // Neighbours that look the same way run along their border in opposite directions:
                // 0-1-2 goes from 1 to 2, and 2-1-3 goes back. isClosed must be asked before it is
                // set, so that a third facet is noticed.
                m_isTangled |= first->isClosed || first->leadsUp == leadsUp;
                first->isClosed = true;
            }
            if (!first) {
                // The new border goes to the head of the chain: it takes the old head as its next
                // one, so m_first may be changed only afterwards.
                m_owners.push_back({facing, third, ends.second, m_first[ends.first], isOfPlane, leadsUp});
                m_first[ends.first] = static_cast<std::uint32_t>(m_owners.size() - 1);
            } else if (first->facet != facing && !first->isOfPlane && !isOfPlane) {
                m_silhouette.m_borders.push_back({cornerOf(facet, i),
                                                  cornerOf(facet, i + 1),
                                                  {first->third, third},
                                                  {kept(first->facet), kept(facing)}});
            }
        }
    }

    // All facets look the same way, in or out.
    bool isClosed() const { return !m_isTangled && std::ranges::all_of(m_owners, &Owner::isClosed); }
    // Adds up six times the volume of the tetrahedra between a corner and each triangle; a cube
    // with sides of 1 gives 6. The sign is what counts, so nothing is divided. Starting at a
    // corner of the object keeps the numbers small far from the origin.
    double volumeWithin() const // below 0: they look inwards
    {
        const ZrGePoint3d& start = m_corners[m_facets[0].firstCorner];
        double volume = 0;
        for (const Facet& each : m_facets)
            for (std::uint32_t i = 1; i + 1 < each.cornerCount; ++i)
                volume += (m_corners[each.firstCorner] - start)
                              .dotProduct((m_corners[cornerOf(each, i)] - start)
                                              .crossProduct(m_corners[cornerOf(each, i + 1)] - start));
        return volume;
    }
    // Not of unit length. It is asked for kept facets, and slivers are never kept: their neighbour
    // stands in for them.
    ZrGeVector3d normalOf(const Facet& facet) const
    {
        const ZrGePoint3d& first = m_corners[facet.firstCorner];
        return (m_corners[facet.firstCorner + 1] - first)
            .crossProduct(m_corners[facet.firstCorner + 2] - first);
    }
    // Where top and right side of a box meet and the top came second, its normal z times the first
    // one's x gives y, and the border runs along y as well: above 0, a ridge. If the facets look
    // inwards, both normals turn and their product stays, but the border runs the other way, so
    // the sign changes.
    void markDents(bool lookInwards)
    {
        for (std::size_t i = m_firstBorder; i < m_silhouette.m_borders.size(); ++i) {
            Border& border = m_silhouette.m_borders[i];
            const ZrGeVector3d first = normalOf(m_silhouette.m_facets[border.facets[0]]),
                               second = normalOf(m_silhouette.m_facets[border.facets[1]]);
            const double ridge =
                second.crossProduct(first).dotProduct(m_corners[border.to] - m_corners[border.from]);
            border.isDent = lookInwards ? ridge > 0 : ridge < 0;
        }
    }

    std::uint32_t kept(std::uint32_t facet)
    {
        // Copied at its first border and found again at the others, so that forEachLine() judges
        // it once.
        if (m_kept[facet] == none) {
            m_kept[facet] = static_cast<std::uint32_t>(m_silhouette.m_facets.size());
            m_silhouette.m_facets.push_back(m_facets[facet]);
        }
        return m_kept[facet];
    }

    Silhouette& m_silhouette;
    const std::span<const ZrGePoint3d> m_corners;
    const std::span<const Facet> m_facets;
    std::vector<std::uint32_t> m_kept;    // where the silhouette has it
    zr::PlaceNumbers m_places;            // of corners
    std::vector<std::uint32_t> m_numbers; // of one facet's
    std::vector<std::uint32_t> m_first;   // border from each place to one with a higher number
    std::vector<Owner> m_owners;          // of borders
    // Borders before this one belong to surfaces added earlier, which markDents() must leave
    // alone. It is read when the search is set up, before the first border is added.
    const std::size_t m_firstBorder = m_silhouette.m_borders.size();
    bool m_isTangled = false; // three meet at a border, or two look different ways
};

void Silhouette::addSurface(std::span<const ZrGePoint3d> corners, std::span<const Facet> facets,
                            std::uint32_t look)
{
    const std::size_t before = m_borders.size();
    // Planes alone give no borders. An empty list ends here too, so a search has at least one
    // facet.
    if (!std::ranges::all_of(facets, &Facet::isOfPlane))
        Search(*this, corners, facets).run();
    // A surface without borders isn't noted, and its `look` is never handed out.
    if (m_borders.size() > before)
        m_surfaces.push_back({m_borders.size(), look});
}

Silhouette::Side Silhouette::sideOf(const Facet& facet, std::span<const ZrGePoint3d> seen)
{
    constexpr double onEdge = 1e-6; // such facets turn away all together: they give one line, not two
    const std::span corners = seen.subspan(facet.firstCorner, facet.cornerCount);
    // One corner that can't be seen is enough to leave out the facet, and with it its borders.
    if (std::ranges::any_of(corners, [](const ZrGePoint3d& each) { return std::isnan(each.x); }))
        return Side::Unseen;
    const ZrGeVector3d normal = (corners[1] - corners[0]).crossProduct(corners[2] - corners[0]);
    // Compared with the length of the normal, so size doesn't matter. A normal of 0,1,0.0000001
    // gives Back, and so does one of zero length.
    return normal.z > onEdge * normal.length() ? Side::Front : Side::Back;
}

void Silhouette::forEachLine(std::span<const ZrGePoint3d> seen,
                             const std::function<void(const Line&, std::uint32_t look)>& take) const
{
    std::vector<Side> sides(m_facets.size());
    std::ranges::transform(m_facets, sides.begin(), [&](const Facet& each) { return sideOf(each, seen); });
    std::vector<Line> lines;
    // Goes on through all surfaces, as each knows just its end: with ends 12 and 20 the second one
    // has borders 12 to 19.
    std::size_t i = 0;
    for (const Surface& surface : m_surfaces) {
        lines.clear();
        for (; i < surface.endBorder; ++i) {
            const Border& border = m_borders[i];
            const Side one = sides[border.facets[0]], other = sides[border.facets[1]];
            if (one == other || one == Side::Unseen || other == Side::Unseen)
                continue;
            const ZrGePoint3d &from = seen[border.from], &to = seen[border.to];
            lines.push_back({{from, to},
                             awayFrom(from, to, seen[border.thirds[0]], seen[border.thirds[1]]),
                             border.isDent});
        }
        // Ordered within one surface, so a run never goes over into another one with a different
        // look.
        for (const Line& each : inOrder(lines))
            take(each, surface.look);
    }
}
