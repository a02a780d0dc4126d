/*
 * Cuts faces into triangles and gives their corners normals that blend across gentle bends, so
 * round solids look smooth and edges stay sharp. add() gathers triangles with flat normals. take()
 * collects the directions that meet at each point, sums the fitting ones, and hands all triangles
 * over, which leaves the object empty.
 */
#include "regeneration/rounded_facets.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

void RoundedFacets::add(const std::vector<ZrGePoint3d>& face, std::uint32_t colour)
{
    // A fan around the first corner: five corners give the triangles 0 1 2, 0 2 3 and 0 3 4, fewer
    // than three give none. Triangles without area have no direction and are left out.
    for (std::size_t i = 1; i + 1 < face.size(); ++i) {
        const ZrGeVector3d normal = (face[i] - face[0]).crossProduct(face[i + 1] - face[0]);
        if (normal.isZeroLength())
            continue;
        const ZrGeVector3d unit = normal.normal();
        m_facets.push_back({{face[0], face[i], face[i + 1]}, colour, {unit, unit, unit}});
    }
}

std::vector<RoundedFacets::Facet> RoundedFacets::take()
{
    // About 28 degrees. Neighbours that differ by 20 degrees (0.94) blend, those that differ by 45
    // (0.71) don't.
    constexpr double sharpest = 0.88; // cosine of the angle that makes an edge; round solids bend less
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
        // Copied, since normals[0] is overwritten for the first corner while the other two still
        // compare with the flat one.
        const ZrGeVector3d own = each.normals[0];
        for (std::size_t i = 0; i < each.corners.size(); ++i) {
            // Never ends at zero: the triangle's own direction, or one as good as equal, is among
            // the known ones, and whatever is added points roughly the same way.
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
