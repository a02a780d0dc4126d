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
struct Corner {
    ZrGePoint3d point;
    ZrGeVector3d normal;
};
using Triangle = std::array<Corner, 3>;

Triangle triangleOf(const Facets::Face& face, std::size_t number)
{
    Triangle triangle;
    for (std::size_t i = 0; i < triangle.size(); ++i) {
        const auto corner = static_cast<std::size_t>(face.triangles[triangle.size() * number + i]);
        triangle[i] = {face.points[corner], face.normals[corner]};
    }
    return triangle;
}

// Of a place that may lie a little beside it, as facets do.
FacetNormals::Foot footOn(const Triangle& triangle, const ZrGePoint3d& place)
{
    const auto& [a, b, c] = triangle;
    const ZrGeVector3d first = b.point - a.point, second = c.point - a.point, way = place - a.point;
    const double ff = first.dotProduct(first), fs = first.dotProduct(second), ss = second.dotProduct(second),
                 wf = way.dotProduct(first), ws = way.dotProduct(second), whole = ff * ss - fs * fs;
    double toB = whole > 0 ? (ss * wf - fs * ws) / whole : 0,
           toC = whole > 0 ? (ff * ws - fs * wf) / whole : 0;
    toB = std::clamp(toB, 0., 1.);
    toC = std::clamp(toC, 0., 1 - toB);
    const ZrGePoint3d foot = a.point + first * toB + second * toC;
    return {foot.distanceTo(place), a.normal * (1 - toB - toC) + b.normal * toB + c.normal * toC};
}
} // namespace

FacetNormals::FacetNormals(SharedShape shape) : m_shape(std::move(shape)) {}

const BoxTree& FacetNormals::trianglesOf(int number)
{
    if (const auto known = m_triangles.find(number); known != m_triangles.end())
        return known->second;
    const Facets::Face& face = m_facets->faces[static_cast<std::size_t>(number)];
    std::vector<FlatBox> boxes;
    for (std::size_t i = 0; i < face.triangles.size() / 3; ++i) {
        const auto& [a, b, c] = triangleOf(face, i);
        FlatBox box = FlatBox::around({a.point.x, a.point.y}, {b.point.x, b.point.y});
        box.extend({{c.point.x, c.point.y}, {c.point.x, c.point.y}});
        box.swell(a.point.distanceTo(b.point) + a.point.distanceTo(c.point)); // the face bends beside it
        boxes.push_back(box);
    }
    return m_triangles.emplace(number, BoxTree(std::move(boxes))).first->second;
}

const Facets::Face* FacetNormals::facetsOf(int face)
{
    if (!m_facets)
        m_facets = drawnFacets(m_shape);
    return m_facets && face < std::ssize(m_facets->faces) ? &m_facets->faces[static_cast<std::size_t>(face)]
                                                          : nullptr;
}

FacetNormals::Foot FacetNormals::nearest(int number, const ZrGePoint3d& place)
{
    Foot nearest;
    if (const Facets::Face* const face = facetsOf(number))
        trianglesOf(number).visit({{place.x, place.y}, {place.x, place.y}}, [&](std::size_t i) {
            if (const Foot foot = footOn(triangleOf(*face, i), place); foot.distance < nearest.distance)
                nearest = foot;
        });
    return nearest;
}

std::optional<ZrGeVector3d> FacetNormals::at(int face, const ZrGePoint3d& place)
{
    const ZrGeVector3d normal = nearest(face, place).normal;
    return normal.isZeroLength() ? std::nullopt : std::optional(normal.normal());
}

std::optional<ZrGePoint3d> FacetNormals::placeOn(int number)
{
    const Facets::Face* const face = facetsOf(number);
    std::optional<ZrGePoint3d> place;
    double largest = 0;
    for (std::size_t i = 0; face && i < face->triangles.size() / 3; ++i) {
        const auto& [a, b, c] = triangleOf(*face, i);
        const ZrGeVector3d first = b.point - a.point, second = c.point - a.point;
        if (const double size = first.crossProduct(second).length(); size > largest) {
            largest = size;
            place = a.point + (first + second) / 3;
        }
    }
    return place;
}
} // namespace zr
