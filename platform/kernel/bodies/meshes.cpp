/*
 * Turns a mesh into a body, either with flat faces or with smooth spline patches. The flat way
 * builds one shell by hand from shared vertices and edges, so its faces hang together from the
 * start. The smooth way makes a separate face of each patch and has to sew them. Both make a solid
 * of a closed mesh and leave an open one as a sheet.
 */
#include "kernel/bodies/meshes.h"

#include <algorithm>
#include <cmath>
#include <map>

#include <BRep_Builder.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepLib.hxx>
#include <gp_Pln.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Solid.hxx>

#include "kernel/forms/grid_spline.h"
#include "kernel/forms/points.h"
#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
namespace
{
// What shuts in a room becomes a solid.
TopoDS_Shape solidOrSheet(const TopoDS_Shell& shell, bool isClosed)
{
    if (!isClosed)
        return shell;
    TopoDS_Solid solid;
    const BRep_Builder builder;
    builder.MakeSolid(solid);
    builder.Add(solid, shell);
    // The shell may be inside out; this turns it so that the matter lies within, not in the
    // endless space around it.
    BRepLib::OrientClosedSolid(solid);
    return solid;
}

class FlatFaces
{
public:
    explicit FlatFaces(const Mesh& mesh) : m_mesh(mesh)
    {
        m_builder.MakeShell(m_shell);
        // One vertex for each point, in the same order, so that a point's number finds its vertex.
        // They must all be there before the first face asks for edges.
        for (const ZrGePoint3d& point : mesh.tables().points)
            m_vertices.push_back(BRepBuilderAPI_MakeVertex(pointOf(point)));
        for (int face = 0; face < mesh.tables().faceCount(); ++face)
            add(face);
    }
    TopoDS_Shell shell(bool isClosed)
    {
        // The builder doesn't work out whether a shell is closed, so the flag has to come from the
        // mesh.
        m_shell.Closed(isClosed);
        return m_shell;
    }

private:
    const ZrGePoint3d& at(int point) const { return m_mesh.tables().points[static_cast<std::size_t>(point)]; }

    void add(int face)
    {
        constexpr double flat = 1e-7;
        const std::span<const int> corners = m_mesh.tables().face(face);
        const ZrGeVector3d normal = m_mesh.normalOf(face);
        const ZrGePoint3d middle = m_mesh.middleOf(face);
        bool isFlat = true;
        for (const int corner : corners)
            isFlat = isFlat && std::abs((at(corner) - middle).dotProduct(normal)) < flat;
        if (isFlat)
            return addFlat(corners, middle, normal);
        // A fan from the first corner: a bent face 0 1 2 3 gives the triangles 0 1 2 and 0 2 3.
        // Both ask for the edge between 0 and 2 and get the same one.
        for (std::size_t i = 2; i < corners.size(); ++i) {
            const int triangle[] = {corners[0], corners[i - 1], corners[i]};
            const ZrGeVector3d across =
                (at(triangle[1]) - at(triangle[0])).crossProduct(at(triangle[2]) - at(triangle[0]));
            addFlat(triangle, at(triangle[0]), across);
        }
    }

    void addFlat(std::span<const int> corners, const ZrGePoint3d& point, const ZrGeVector3d& normal)
    {
        TopoDS_Wire wire;
        m_builder.MakeWire(wire);
        for (std::size_t i = 0; i < corners.size(); ++i)
            m_builder.Add(wire, edgeBetween(corners[i], corners[(i + 1) % corners.size()]));
        wire.Closed(true);
        m_builder.Add(m_shell,
                      BRepBuilderAPI_MakeFace(gp_Pln(pointOf(point), directionOf(normal)), wire).Face());
    }

    TopoDS_Shape edgeBetween(int from, int to)
    {
        // Kept with the lower number first, so that neighbours find the same edge whichever way
        // they run along it. Corners 5 and 2 get the edge from 2 to 5, reversed.
        TopoDS_Edge& edge = m_edges[std::minmax(from, to)];
        if (edge.IsNull())
            edge = BRepBuilderAPI_MakeEdge(m_vertices[static_cast<std::size_t>(std::min(from, to))],
                                           m_vertices[static_cast<std::size_t>(std::max(from, to))]);
        return edge.Oriented(from < to ? TopAbs_FORWARD : TopAbs_REVERSED);
    }

    const Mesh& m_mesh;
    BRep_Builder m_builder;
    TopoDS_Shell m_shell;
    std::vector<TopoDS_Vertex> m_vertices;
    std::map<std::pair<int, int>, TopoDS_Edge> m_edges;
};

TopoDS_Face faceThrough(const std::vector<ZrGePoint3d>& grid, const SplineAxis& axis)
{
    TColgp_Array2OfPnt points(1, axis.count(), 1, axis.count());
    // The grid is square and read row by row, so it must hold count times count points; the array
    // of the kernel counts from 1.
    std::size_t next = 0;
    for (int row = 1; row <= axis.count(); ++row)
        for (int column = 1; column <= axis.count(); ++column)
            points(row, column) = pointOf(grid[next++]);
    return BRepBuilderAPI_MakeFace(surfaceThrough(points, axis, axis), 1e-6);
}
} // namespace

TopoDS_Shape facetted(const Mesh& mesh, bool joinsFlatFaces)
{
    const bool isClosed = mesh.isClosed();
    const TopoDS_Shape body = solidOrSheet(FlatFaces(mesh).shell(isClosed), isClosed);
    if (!joinsFlatFaces)
        return body;
    // Joins edges as well as faces, but leaves splines as they are.
    ShapeUpgrade_UnifySameDomain joining(body, true, true, false);
    joining.Build();
    return joining.Shape();
}

TopoDS_Shape rounded(const Mesh& mesh)
{
    const MeshPatches patches = patchesOf(mesh);
    const SplineAxis axis(patches.side, 3);
    BRepBuilderAPI_Sewing sewing(1e-5);
    for (const auto& grid : patches.grids)
        sewing.Add(faceThrough(grid, axis));
    sewing.Perform();
    const TopoDS_Shape skin = sewing.SewedShape();
    if (skin.ShapeType() == TopAbs_SHELL)
        return solidOrSheet(TopoDS::Shell(skin), mesh.isClosed());
    // Where the patches don't make up a single shell, the sewn shape is of another type, such as a
    // compound of loose shells; a closed mesh still has to end as solids.
    return mesh.isClosed() ? solidsIn(skin) : skin;
}
} // namespace zr::kernel
