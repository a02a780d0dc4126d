/*
 * Puts chosen faces or edges of a solid elsewhere by a matrix, and picks the kernel operation for
 * it. Faces move as surfaces unless the matrix scales them or turns them within their own planes;
 * then their corners move instead, as they do for edges that are all straight. wayAlongFaces finds
 * the part of a shift that makes no difference to the faces, and withFacesPlaced turns down a
 * shift that is nothing more.
 */
#include "modeler/placed_parts.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>

#include "geometry/matrices.h"

namespace zr
{
namespace
{
constexpr double near = 1e-6; // the kernel's own points agree no better

std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

const Form& surfaceOf(const Shape& solid, int face)
{
    return solid.tables().surfaces[at(solid.tables().faces[at(face)].surface)];
}

// Square to each other, 1 long: only along these does the surface come to lie elsewhere.
std::vector<ZrGeVector3d> waysOut(const Form& surface)
{
    const std::vector<double>& n = surface.numbers;
    if (surface.kind == Form::Plane)
        return {{n[3], n[4], n[5]}};
    if (surface.kind != Form::Cylinder)
        return {ZrGeVector3d::kXAxis, ZrGeVector3d::kYAxis, ZrGeVector3d::kZAxis};
    // Sliding along its axis leaves a cylinder where it is, so two directions across the axis are
    // enough.
    const ZrGeVector3d axis(n[3], n[4], n[5]), across = axis.perpVector().normal();
    return {across, axis.crossProduct(across)};
}

std::vector<int> cornersOf(const Shape& solid, const std::vector<int>& edges)
{
    // Edges that meet share a corner; the set keeps it once, in ascending order.
    std::set<int> corners;
    for (const int edge : edges) {
        const ShapeTables::Edge& row = solid.tables().edges[at(edge)];
        corners.insert({row.start, row.end});
    }
    return {corners.begin(), corners.end()};
}

std::vector<int> cornersOfFaces(const Shape& solid, const std::vector<int>& faces)
{
    std::vector<int> edges;
    for (const int face : faces)
        std::ranges::copy(solid.edgesOf(face), std::back_inserter(edges));
    return cornersOf(solid, edges);
}

bool isShift(const ZrGeMatrix3d& matrix)
{
    return matrix.isEqualTo(ZrGeMatrix3d::translation(matrix.translation()));
}

// They turn or grow in their own planes.
bool stayInTheirPlanes(const Shape& solid, const std::vector<int>& faces, const ZrGeMatrix3d& matrix)
{
    return std::ranges::all_of(faces, [&](int face) {
        const Form& surface = surfaceOf(solid, face);
        const std::vector<double>& n = surface.numbers;
        if (surface.kind != Form::Plane)
            return false;
        const ZrGePoint3d origin(n[0], n[1], n[2]);
        const ZrGeVector3d normal(n[3], n[4], n[5]);
        // The normal must keep its direction, so a face turned over doesn't count, and the origin
        // must not leave the plane.
        return (matrix * normal).isCodirectionalTo(normal) &&
               std::abs((matrix * origin - origin).dotProduct(normal)) < near;
    });
}

} // namespace

ZrGeVector3d wayAlongFaces(const Shape& solid, const std::vector<int>& faces, const ZrGeVector3d& way)
{
    std::vector<ZrGeVector3d> out;
    ZrGeVector3d rest = way;
    for (const int face : faces)
        for (ZrGeVector3d each : waysOut(surfaceOf(solid, face))) {
            // Takes away what the known directions cover, so that out stays square and its shares
            // can be taken from rest one by one. With planes that face x and z, the way (3, 4, 5)
            // leaves (0, 4, 0).
            for (const ZrGeVector3d& known : out)
                each -= known * each.dotProduct(known);
            // Nothing new, as with a second parallel plane. Normalizing this remainder would make
            // a direction out of rounding errors.
            if (each.length() < near)
                continue;
            out.push_back(each.normal());
            rest -= out.back() * rest.dotProduct(out.back());
        }
    return rest.length() < near ? ZrGeVector3d() : rest;
}

ShapeResult withFacesPlaced(ShapeKernel& kernel, const SharedShape& solid, const std::vector<int>& faces,
                            const ZrGeMatrix3d& matrix)
{
    const ZrGeVector3d way = matrix.translation();
    // The difference is the part of the shift that leads out of the faces. Without it, no surface
    // would change.
    if (isShift(matrix) && (way - wayAlongFaces(*solid, faces, way)).length() < near)
        return {Zorv::ePartsCannotFollow, nullptr};
    // A turn within its own plane leaves a plane as it was, so moving the surface would do nothing
    // and the corners have to carry it. A scale other than 1 goes this way for all faces.
    const bool withCorners =
        std::abs(matrix.scale() - 1) > near || (!isShift(matrix) && stayInTheirPlanes(*solid, faces, matrix));
    return withCorners ? kernel.withCornersMoved(solid, cornersOfFaces(*solid, faces), matrix)
                       : kernel.withFacesMoved(solid, faces, matrix);
}

ShapeResult withEdgesPlaced(ShapeKernel& kernel, const SharedShape& solid, const std::vector<int>& edges,
                            const ZrGeMatrix3d& matrix)
{
    const ShapeTables& tables = solid->tables();
    const bool areStraight = std::ranges::all_of(edges, [&](int edge) {
        const int curve = tables.edges[at(edge)].curve;
        // The first test also keeps a negative number from being used as an index.
        return curve >= 0 && tables.curves[at(curve)].kind == Form::Line;
    });
    // Two ends determine a straight edge. A single edge of another kind sends all of them through
    // withEdgesMoved.
    return areStraight ? kernel.withCornersMoved(solid, cornersOf(*solid, edges), matrix)
                       : kernel.withEdgesMoved(solid, edges, matrix);
}

} // namespace zr
