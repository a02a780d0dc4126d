#include "spaceviews/RoundedFacets.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <optional>
#include <utility>

#include "geometry/place_numbers.h"
#include "gi/triangulate.h"

namespace
{
ZrGeVector3d turn(const ZrGePoint3d& a, const ZrGePoint3d& b, const ZrGePoint3d& c)
{
    return (b - a).crossProduct(c - a);
}

// Of a face however small. Nothing: its corners lie on a line.
std::optional<ZrGeVector3d> unitOf(const ZrGeVector3d& normal, std::span<const ZrGePoint3d> face)
{
    constexpr double least = 1e-10; // of the square of its size
    double size = 0;
    for (const ZrGePoint3d& corner : face)
        size = std::max(size, (corner - face[0]).length());
    const double area = normal.length();
    return area > least * size * size ? std::optional(normal / area) : std::nullopt;
}

// As a list of faces has them. Holes hang on the first corner, by an edge that leads there and back; an
// outline that only touches itself there is one loop.
std::vector<int> loopsOf(std::span<const ZrGePoint3d> face)
{
    std::vector<int> list;
    const auto add = [&](std::size_t first, std::size_t end) {
        list.push_back(static_cast<int>(end - first) * (first == 0 ? 1 : -1));
        for (std::size_t i = first; i < end; ++i)
            list.push_back(static_cast<int>(i));
    };
    std::size_t first = 0;
    for (std::size_t end = 1; end <= face.size(); ++end) {
        if (end < face.size() && face[end] != face[0])
            continue;
        const bool isHole = first > 0;
        if (isHole && first < end && face[first] != face[end - 1]) {
            list.clear();
            add(0, face.size());
            return list;
        }
        if (first < end)
            add(first, isHole ? end - 1 : end); // a hole ends where it began
        first = end + 1;
    }
    return list;
}

bool isConvex(std::span<const ZrGePoint3d> face, const ZrGeVector3d& normal)
{
    const std::size_t count = face.size();
    for (std::size_t i = 0; i < count; ++i)
        if (turn(face[i], face[(i + 1) % count], face[(i + 2) % count]).dotProduct(normal) < 0 ||
            (i > 0 && face[i] == face[0])) // a hole hangs there, which may turn the same way round
            return false;
    return true;
}
} // namespace

void RoundedFacets::add(std::span<const ZrGePoint3d> face, const Look& look)
{
    ZrGeVector3d sum;
    for (std::size_t i = 1; i + 1 < face.size(); ++i)
        sum += turn(face[0], face[i], face[i + 1]);
    const auto upright = unitOf(sum, face);
    if (!upright)
        return;
    const ZrGeVector3d normal = *upright;
    const auto addFacet = [&](std::size_t i, std::size_t j, std::size_t k) {
        const std::array corners{face[i], face[j], face[k]};
        if (const auto own = unitOf(turn(face[i], face[j], face[k]), corners))
            m_facets.push_back({corners, look, {*own, *own, *own}, normal});
    };
    if (isConvex(face, normal)) {
        for (std::size_t i = 1; i + 1 < face.size(); ++i)
            addFacet(0, i, i + 1);
        return;
    }
    const std::vector<int> list = loopsOf(face);
    MQ_Triangulate_Face(
        face.data(), normal, list.data(), list.data() + list.size(),
        [](void* add, int i, int j, int k) {
            (*static_cast<decltype(addFacet)*>(add))(static_cast<std::size_t>(i), static_cast<std::size_t>(j),
                                                     static_cast<std::size_t>(k));
        },
        const_cast<void*>(static_cast<const void*>(&addFacet)));
}

namespace
{
// The directions that faces have at one corner.
struct Corner {
    struct Side {
        ZrGeVector3d normal;
        std::uint8_t smoothPart;
    };
    std::vector<Side> planes, others;

    void add(const ZrGeVector3d& normal, const RoundedFacets::Look& look)
    {
        constexpr double sameFace = 1 - 1e-9;
        std::vector<Side>& known = look.isPlane ? planes : others;
        const auto isSame = [&](const Side& each) {
            return each.smoothPart == look.smoothPart && std::abs(each.normal.dotProduct(normal)) > sameFace;
        };
        if (std::ranges::none_of(known, isSame)) // two halves of one face count once
            known.push_back({normal, look.smoothPart});
    }

    // Of the surface there, for a facet that bends. Neighbours may run round the other way.
    ZrGeVector3d roundedFor(const ZrGeVector3d& own, std::uint8_t smoothPart) const
    {
        constexpr double touches = 0.96; // cosine: half a facet of a round face, and a bit
        for (const auto& [plane, part] : planes)
            if (const double along = plane.dotProduct(own); part == smoothPart && std::abs(along) > touches)
                return along > 0 ? plane : -plane;
        ZrGeVector3d sum;
        for (const auto& [normal, part] : others)
            if (const double along = normal.dotProduct(own); part != smoothPart)
                continue;
            else if (along > RoundedFacets::sharpest)
                sum += normal;
            else if (along < -RoundedFacets::sharpest)
                sum -= normal;
        return sum.normal();
    }
};
} // namespace

std::vector<RoundedFacets::Facet> RoundedFacets::take()
{
    zr::PlaceNumbers places;
    places.expect(3 * m_facets.size());
    std::vector<std::size_t> placeOf;
    std::vector<Corner> around;
    for (const Facet& each : m_facets)
        for (const ZrGePoint3d& corner : each.corners) {
            placeOf.push_back(places.of(corner));
            around.resize(places.count());
            around[placeOf.back()].add(each.normals[0], each.look);
        }
    for (std::size_t facet = 0; facet < m_facets.size(); ++facet)
        if (Facet& each = m_facets[facet]; !each.look.isPlane) {
            const ZrGeVector3d own = each.normals[0];
            for (std::size_t i = 0; i < each.corners.size(); ++i)
                each.normals[i] = around[placeOf[3 * facet + i]].roundedFor(own, each.look.smoothPart);
        }
    return std::exchange(m_facets, {});
}
