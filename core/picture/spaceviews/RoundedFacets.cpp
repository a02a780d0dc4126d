#include "spaceviews/RoundedFacets.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <optional>
#include <utility>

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

bool isConvex(std::span<const ZrGePoint3d> face, const ZrGeVector3d& normal)
{
    const std::size_t count = face.size();
    for (std::size_t i = 0; i < count; ++i)
        if (turn(face[i], face[(i + 1) % count], face[(i + 2) % count]).dotProduct(normal) < 0)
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
    std::vector<int> list(face.size() + 1, static_cast<int>(face.size()));
    std::iota(list.begin() + 1, list.end(), 0);
    MQ_Triangulate_Face(
        face.data(), normal, list.data(), list.data() + list.size(),
        [](void* add, int i, int j, int k) {
            (*static_cast<decltype(addFacet)*>(add))(static_cast<std::size_t>(i), static_cast<std::size_t>(j),
                                                     static_cast<std::size_t>(k));
        },
        const_cast<void*>(static_cast<const void*>(&addFacet)));
}

std::vector<RoundedFacets::Facet> RoundedFacets::take()
{
    constexpr double sameFace = 1 - 1e-9;
    std::map<std::array<double, 3>, std::vector<ZrGeVector3d>> around;
    const auto keyOf = [](const ZrGePoint3d& p) { return std::array{p.x, p.y, p.z}; };
    for (const Facet& each : m_facets)
        for (const ZrGePoint3d& corner : each.corners) {
            std::vector<ZrGeVector3d>& known = around[keyOf(corner)];
            const auto isSame = [&](const ZrGeVector3d& normal) {
                return std::abs(normal.dotProduct(each.normals[0])) > sameFace;
            };
            if (std::ranges::none_of(known, isSame)) // two halves of one face count once
                known.push_back(each.normals[0]);
        }
    for (Facet& each : m_facets) {
        const ZrGeVector3d own = each.normals[0];
        for (std::size_t i = 0; i < each.corners.size(); ++i) {
            ZrGeVector3d sum;
            for (const ZrGeVector3d& normal : around[keyOf(each.corners[i])])
                if (const double along = normal.dotProduct(own); along > sharpest)
                    sum += normal;
                else if (along < -sharpest) // it runs round the other way
                    sum -= normal;
            each.normals[i] = sum.normal();
        }
    }
    return std::exchange(m_facets, {});
}
