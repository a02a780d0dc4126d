/*
 * Builds triangles for a shape straight from its tables, without the kernel. Each face has to be a
 * plane with one loop of straight edges: its edges are chained into a ring of corners, the corners
 * give the outward normal, and where they bend one way throughout, a fan of triangles from the
 * first corner covers them. The first face that doesn't fit ends the work with nothing, so a
 * caller gets facets for the whole shape or none.
 */
#include "modeler/shape/flat_faces.h"

#include <algorithm>

namespace zr
{
namespace
{
// Corners of a loop of straight edges, which may be told in any order. Empty: it has others, or isn't one
// ring.
std::vector<ZrGePoint3d> cornersOf(const ShapeTables& tables, const std::vector<ShapeTables::Use>& loop)
{
    constexpr int against = 1;
    std::vector<std::pair<int, int>> ways; // from vertex to vertex
    for (const ShapeTables::Use& use : loop) {
        const ShapeTables::Edge& edge = tables.edges[static_cast<std::size_t>(use.edge)];
        const bool isStraight =
            edge.curve >= 0 && tables.curves[static_cast<std::size_t>(edge.curve)].kind == Form::Line;
        // A turn of 0 runs along the edge and 1 against it; what is above 1 gives no corners.
        if (use.turn > against || !isStraight || edge.start < 0 || edge.end < 0)
            return {};
        ways.emplace_back(edge.start, edge.end);
        if (use.turn == against)
            std::swap(ways.back().first, ways.back().second);
    }
    std::vector<ZrGePoint3d> corners;
    // Each round swaps the way that starts where this one ends into the next position. From 0-1,
    // 2-3, 1-2, 3-0 the first round makes 0-1, 1-2, 2-3, 3-0. The last way has to end where the
    // first one starts.
    for (auto at = ways.begin(); at != ways.end(); ++at) {
        corners.push_back(tables.vertices[static_cast<std::size_t>(at->first)].point);
        const auto left = at + 1;
        const auto next =
            std::find_if(left, ways.end(), [&](const auto& way) { return way.first == at->second; });
        if (left == ways.end() ? at->second != ways.front().first : next == ways.end())
            return {};
        if (left != ways.end())
            std::iter_swap(left, next);
    }
    return corners;
}

// To the side from which the corners run counter-clockwise; no length where they don't enclose an area.
ZrGeVector3d normalOf(const std::vector<ZrGePoint3d>& corners)
{
    // The sum is twice the area: a square with sides of 2 gives 4 + 4 = 8 along its normal.
    // Concave corners subtract their part, so the direction holds for them too. With fewer than
    // three corners nothing is added.
    ZrGeVector3d sum;
    for (std::size_t i = 1; i + 1 < corners.size(); ++i)
        sum += (corners[i] - corners[0]).crossProduct(corners[i + 1] - corners[0]);
    return sum.isZeroLength() ? sum : sum.normal();
}

bool isConvex(const std::vector<ZrGePoint3d>& corners, const ZrGeVector3d& normal)
{
    const std::size_t count = corners.size();
    for (std::size_t i = 0; i < count; ++i) {
        const ZrGePoint3d &before = corners[i], &at = corners[(i + 1) % count],
                          &after = corners[(i + 2) % count];
        // Exactly 0 passes, so corners in the middle of a straight side are allowed.
        if ((at - before).crossProduct(after - at).dotProduct(normal) < 0)
            return false;
    }
    return true;
}

std::optional<Facets::Face> fan(const ShapeTables& tables, const ShapeTables::Face& face)
{
    if (tables.surfaces[static_cast<std::size_t>(face.surface)].kind != Form::Plane || face.loops.size() != 1)
        return {};
    std::vector<ZrGePoint3d> corners = cornersOf(tables, face.loops.front());
    // Reversing the corners turns both the normal and the winding of the triangles, so that they
    // keep agreeing.
    if (face.isReversed)
        std::ranges::reverse(corners);
    const ZrGeVector3d outward = normalOf(corners);
    if (corners.size() < 3 || outward.isZeroLength() || !isConvex(corners, outward))
        return {};
    Facets::Face made;
    // Four corners give 0, 1, 2 and 0, 2, 3.
    for (int i = 1; i + 1 < static_cast<int>(corners.size()); ++i)
        made.triangles.insert(made.triangles.end(), {0, i, i + 1});
    // This needs the number of corners, so it has to come before they are moved away.
    made.normals.assign(corners.size(), outward);
    made.points = std::move(corners);
    return made;
}
} // namespace

std::optional<Facets> facetsOfFlatFaces(const Shape& shape)
{
    Facets all;
    for (const ShapeTables::Face& face : shape.tables().faces) {
        std::optional<Facets::Face> made = fan(shape.tables(), face);
        if (!made)
            return {};
        all.faces.push_back(std::move(*made));
    }
    return all;
}
} // namespace zr
