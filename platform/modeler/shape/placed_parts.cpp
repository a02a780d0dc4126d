#include "modeler/placed_parts.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>

#include "geometry/matrices.h"
#include "modeler/shape_drawing.h"
#include "modeler/whole_faces.h"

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
    const ZrGeVector3d axis(n[3], n[4], n[5]), across = axis.perpVector().normal();
    return {across, axis.crossProduct(across)};
}

std::vector<int> cornersOf(const Shape& solid, const std::vector<int>& edges)
{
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
        return (matrix * normal).isCodirectionalTo(normal) &&
               std::abs((matrix * origin - origin).dotProduct(normal)) < near;
    });
}

// Of edges that all run the same way.
ZrGeVector3d wayAlongEdges(const Shape& solid, const std::vector<int>& edges, const ZrGeVector3d& way)
{
    ZrGeVector3d common;
    for (const int edge : edges) {
        const ShapeTables::Edge& row = solid.tables().edges[at(edge)];
        if (row.start < 0 || row.end < 0)
            return {};
        const ZrGeVector3d direction =
            (solid.tables().vertices[at(row.end)].point - solid.tables().vertices[at(row.start)].point)
                .normal();
        if (common.isZeroLength())
            common = direction;
        if (!direction.isParallelTo(common))
            return {};
    }
    return common * way.dotProduct(common);
}

bool hasCornerAt(const Shape& solid, const ZrGePoint3d& place)
{
    return std::ranges::any_of(solid.tables().vertices, [&](const ShapeTables::Vertex& corner) {
        return corner.point.distanceTo(place) < near;
    });
}

bool haveGone(const Shape& before, const std::vector<int>& corners, const ZrGeVector3d& way,
              const Shape& after)
{
    return std::ranges::all_of(corners, [&](int corner) {
        return hasCornerAt(after, before.tables().vertices[at(corner)].point + way);
    });
}

bool edgesWentOnlyAcross(const Shape& before, const Shape& after, const std::vector<int>& edges,
                         const ZrGeVector3d& way)
{
    return !wayAlongEdges(before, edges, way).isZeroLength() &&
           !haveGone(before, cornersOf(before, edges), way, after);
}

// In the tables; those of parts begin with 1, and edges that nobody sees aren't counted.
std::vector<int> numbersOf(const Shape& solid, const std::vector<ZrDbSubentId>& parts)
{
    const std::vector<int> visible = visibleEdges(solid);
    std::vector<int> numbers;
    for (const ZrDbSubentId& part : parts) {
        const int number = static_cast<int>(part.index()) - 1;
        numbers.push_back(part.type() == ZrDb::kEdgeSubentType ? visible.at(at(number)) : number);
    }
    return numbers;
}

// The rims of holes follow their face, which surprises nobody.
std::set<int> straightCorners(const Shape& solid)
{
    std::set<int> straight, others;
    for (const ShapeTables::Edge& edge : solid.tables().edges) {
        const bool isLine = edge.curve >= 0 && solid.tables().curves[at(edge.curve)].kind == Form::Line;
        (isLine ? straight : others).insert({edge.start, edge.end});
    }
    for (const int corner : others)
        straight.erase(corner);
    return straight;
}
} // namespace

ZrGeVector3d wayAlongFaces(const Shape& solid, const std::vector<int>& faces, const ZrGeVector3d& way)
{
    std::vector<ZrGeVector3d> out;
    ZrGeVector3d rest = way;
    for (const int face : faces)
        for (ZrGeVector3d each : waysOut(surfaceOf(solid, face))) {
            for (const ZrGeVector3d& known : out)
                each -= known * each.dotProduct(known);
            if (each.length() < near)
                continue;
            out.push_back(each.normal());
            rest -= out.back() * rest.dotProduct(out.back());
        }
    return rest.length() < near ? ZrGeVector3d() : rest;
}

static ShapeResult withThesePlaced(ShapeKernel& kernel, const SharedShape& solid,
                                   const std::vector<int>& faces, const ZrGeMatrix3d& matrix)
{
    if (!isShift(matrix))
        return std::abs(matrix.scale() - 1) > near || stayInTheirPlanes(*solid, faces, matrix)
                   ? kernel.withCornersMoved(solid, cornersOfFaces(*solid, faces), matrix)
                   : kernel.withFacesMoved(solid, faces, matrix);
    const ZrGeVector3d way = matrix.translation(), along = wayAlongFaces(*solid, faces, way);
    if (along.isZeroLength()) // straight out: what stands beside them only grows
        return kernel.withFacesMoved(solid, faces, matrix);
    const ShapeResult whole = kernel.withCornersMoved(solid, cornersOfFaces(*solid, faces), matrix);
    return whole.shape || (way - along).length() < near
               ? whole
               : kernel.withFacesMoved(solid, faces, ZrGeMatrix3d::translation(way - along));
}

ShapeResult withFacesPlaced(ShapeKernel& kernel, const SharedShape& solid, const std::vector<int>& faces,
                            const ZrGeMatrix3d& matrix)
{
    return withWholeFaces(kernel, solid, faces,
                          [&](ShapeKernel&, const SharedShape& shape, const std::vector<int>& numbers) {
                              return withThesePlaced(kernel, shape, numbers, matrix);
                          });
}

// Folds beside them are for ways that need them: who drags a roof's edge by eye wants its ends flat.
ShapeResult withEdgesPlaced(ShapeKernel& kernel, const SharedShape& solid, const std::vector<int>& edges,
                            const ZrGeMatrix3d& matrix)
{
    const std::vector<int> corners = cornersOf(*solid, edges);
    const auto isUnfolded = [&](const ShapeResult& result) {
        return result.shape && result.shape->tables().faces.size() == solid->tables().faces.size();
    };
    const ShapeResult exact = kernel.withCornersMoved(solid, corners, matrix);
    const ZrGeVector3d along =
        isShift(matrix) ? wayAlongEdges(*solid, edges, matrix.translation()) : ZrGeVector3d();
    const ZrGeVector3d across = matrix.translation() - along;
    if (exact.shape && !isUnfolded(exact) && along.length() > near && across.length() > near) {
        const ShapeResult aside = kernel.withCornersMoved(solid, corners, ZrGeMatrix3d::translation(across));
        return isUnfolded(aside) ? aside : exact;
    }
    if (exact.shape || (isShift(matrix) && across.length() < near))
        return exact;
    // Round edges and outlines with many corners: the faces beside them lean as a whole.
    const ShapeResult leaning = kernel.withEdgesMoved(solid, edges, matrix);
    return leaning.shape ? leaning : exact;
}

bool facesWentOnlyAcross(const Shape& before, const Shape& after, const std::vector<int>& faces,
                         const ZrGeVector3d& way)
{
    return !wayAlongFaces(before, faces, way).isZeroLength() &&
           !haveGone(before, cornersOfFaces(before, faces), way, after);
}

bool wentOnlyAcross(const Shape& before, const Shape& after, const std::vector<ZrDbSubentId>& parts,
                    const ZrGeMatrix3d& matrix)
{
    if (parts.empty() || !isShift(matrix))
        return false;
    const std::vector<int> numbers = numbersOf(before, parts);
    switch (parts.front().type()) {
    case ZrDb::kEdgeSubentType: return edgesWentOnlyAcross(before, after, numbers, matrix.translation());
    case ZrDb::kFaceSubentType: return facesWentOnlyAcross(before, after, numbers, matrix.translation());
    default: return false;
    }
}

int countOfKeptRadii(const Shape& before, const Shape& after, const std::vector<int>& faces)
{
    if (before.tables().faces.size() != after.tables().faces.size()) // they have other numbers
        return 0;
    return static_cast<int>(std::ranges::count_if(faces, [&](int face) {
        const Form &own = surfaceOf(before, face), &now = surfaceOf(after, face);
        const bool isRound =
            own.kind == Form::Cylinder || own.kind == Form::Sphere || own.kind == Form::Torus;
        return isRound && now.kind == own.kind && std::abs(now.numbers.back() - own.numbers.back()) < near;
    }));
}

bool tookOthersAlong(const Shape& before, const Shape& after, const std::vector<ZrDbSubentId>& parts)
{
    if (parts.empty() || parts.front().type() != ZrDb::kEdgeSubentType)
        return false;
    const std::vector<int> picked = cornersOf(before, numbersOf(before, parts));
    return std::ranges::any_of(straightCorners(before), [&](int corner) {
        return std::ranges::count(picked, corner) == 0 &&
               !hasCornerAt(after, before.tables().vertices[at(corner)].point);
    });
}
} // namespace zr
