/*
 * Finds normals and places on faces from the triangles they are drawn with, so the kind of surface
 * doesn't matter. The facets are fetched at the first question, and for each face asked about,
 * trianglesOf() builds a tree of boxes once. nearest() starts from the triangle it found last and
 * visits only boxes within reach; at() makes a unit normal of what it finds. As questions change
 * what is kept, two threads mustn't ask the same object at once.
 */
#include "modeler/shape/facet_normals.h"

#include <algorithm>
#include <array>
#include <limits>
#include <utility>

#include "modeler/drawn_facets.h"

namespace zr
{
namespace
{
// Three entries in a row belong to one triangle: number 2 has the entries 6, 7 and 8.
std::array<std::size_t, 3> cornersOf(const Facets::Face& face, std::size_t triangle)
{
    const auto corner = [&](std::size_t i) {
        return static_cast<std::size_t>(face.triangles[3 * triangle + i]);
    };
    return {corner(0), corner(1), corner(2)};
}

struct PlaceOnTriangle {
    double distance = std::numeric_limits<double>::infinity();
    std::size_t triangle = 0;
    double toB = 0, toC = 0; // shares of the way from the first corner
};

// Of a place that may lie a little beside it, as facets do.
PlaceOnTriangle footOn(const Facets::Face& face, std::size_t triangle, const ZrGePoint3d& place)
{
    const auto [a, b, c] = cornersOf(face, triangle);
    const ZrGePoint3d& from = face.points[a];
    const ZrGeVector3d first = face.points[b] - from, second = face.points[c] - from, way = place - from;
    // Least squares for the two shares along the sides. `whole` is the squared area of the
    // parallelogram, and 0 for a triangle without area, whose first corner then serves as the
    // foot.
    const double ff = first.dotProduct(first), fs = first.dotProduct(second), ss = second.dotProduct(second),
                 wf = way.dotProduct(first), ws = way.dotProduct(second), whole = ff * ss - fs * fs;
    double toB = whole > 0 ? (ss * wf - fs * ws) / whole : 0,
           toC = whole > 0 ? (ff * ws - fs * wf) / whole : 0;
    // Together the shares may not pass 1, or the foot would leave the triangle: 0.8 and 0.5 become
    // 0.8 and 0.2.
    toB = std::clamp(toB, 0., 1.);
    toC = std::clamp(toC, 0., 1 - toB);
    return {(way - first * toB - second * toC).length(), triangle, toB, toC};
}

ZrGeVector3d normalAt(const Facets::Face& face, const PlaceOnTriangle& foot)
{
    // The three weights add up to 1, but the mix of differing normals is shorter than they are;
    // at() brings it back to length 1.
    const auto [a, b, c] = cornersOf(face, foot.triangle);
    return face.normals[a] * (1 - foot.toB - foot.toC) + face.normals[b] * foot.toB +
           face.normals[c] * foot.toC;
}
} // namespace

FacetNormals::FacetNormals(SharedShape shape) : m_shape(std::move(shape)) {}

// facetsOf() must have fetched the facets and accepted the number before, as neither is tested
// here.
FacetNormals::Triangles& FacetNormals::trianglesOf(int number)
{
    if (const auto known = m_triangles.find(number); known != m_triangles.end())
        return known->second;
    const Facets::Face& face = m_facets->faces[static_cast<std::size_t>(number)];
    std::vector<FlatBox> boxes;
    for (std::size_t i = 0; i < face.triangles.size() / 3; ++i) {
        const auto [a, b, c] = cornersOf(face, i);
        const ZrGePoint3d &first = face.points[a], &second = face.points[b], &third = face.points[c];
        // Boxes span x and y only; height is left to footOn(). They stay in the order of the
        // triangles, because the tree hands back their positions as triangle numbers.
        FlatBox box = FlatBox::around({first.x, first.y}, {second.x, second.y});
        box.extend({{third.x, third.y}, {third.x, third.y}});
        boxes.push_back(box);
    }
    return m_triangles.emplace(number, Triangles{BoxTree(std::move(boxes))}).first->second;
}

const Facets::Face* FacetNormals::facetsOf(int face)
{
    if (!m_facets)
        m_facets = drawnFacets(m_shape);
    // Null without facets or for a number beyond them. If none could be had, the next call asks
    // again.
    return m_facets && face < std::ssize(m_facets->faces) ? &m_facets->faces[static_cast<std::size_t>(face)]
                                                          : nullptr;
}

// Who asks goes along lines: the triangle that was found last lies so near that few others can be nearer.
FacetNormals::Foot FacetNormals::nearest(int number, const ZrGePoint3d& place, double within)
{
    const Facets::Face* const face = facetsOf(number);
    if (!face || face->triangles.empty())
        return {};
    Triangles& triangles = trianglesOf(number);
    PlaceOnTriangle nearest = footOn(*face, triangles.found, place);
    FlatBox around = FlatBox::around({place.x, place.y}, {place.x, place.y});
    // A triangle nearer in space is at least as near in x and y, so the box misses none that could
    // win. `within` narrows the search, but the triangle found last is still returned if it lies
    // farther off.
    around.swell(std::min(nearest.distance, within));
    triangles.boxes.visit(around, [&](std::size_t i) {
        if (const PlaceOnTriangle foot = footOn(*face, i, place); foot.distance < nearest.distance)
            nearest = foot;
    });
    triangles.found = nearest.triangle;
    return {nearest.distance, normalAt(*face, nearest)};
}

std::optional<ZrGeVector3d> FacetNormals::at(int face, const ZrGePoint3d& place)
{
    const ZrGeVector3d normal = nearest(face, place).normal;
    // Opposite corner normals can cancel each other out, and zero has no direction.
    return normal.isZeroLength() ? std::nullopt : std::optional(normal.normal());
}

std::optional<ZrGePoint3d> FacetNormals::placeOn(int number)
{
    const Facets::Face* const face = facetsOf(number);
    std::optional<ZrGePoint3d> place;
    double largest = 0;
    for (std::size_t i = 0; face && i < face->triangles.size() / 3; ++i) {
        const auto [a, b, c] = cornersOf(*face, i);
        const ZrGePoint3d& from = face->points[a];
        const ZrGeVector3d first = face->points[b] - from, second = face->points[c] - from;
        // The cross product is twice the area, which is enough to compare. Triangles without area
        // never pass, so a face made only of those gives no place.
        if (const double size = first.crossProduct(second).length(); size > largest) {
            largest = size;
            // The centre of gravity, well inside: corners at (0, 0), (3, 0) and (0, 3) give (1,
            // 1).
            place = from + (first + second) / 3;
        }
    }
    return place;
}
} // namespace zr
