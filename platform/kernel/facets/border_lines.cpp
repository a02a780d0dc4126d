/*
 * Gives every edge of a body one row of places, so that the facets of the faces meeting there
 * share their points and leave no gap. along() takes the row from a face that the kernel has
 * already cut, or else makes one from the bend of the edge and the grids of the faces beside it.
 * Rows and grids are kept once made, so the kernel has to cut its faces before the first call of
 * along(); needsSteps() may come earlier, as it makes only grids.
 */
#include "kernel/facets/border_lines.h"

#include <algorithm>
#include <cmath>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <Geom2d_Curve.hxx>
#include <Poly_PolygonOnTriangulation.hxx>
#include <Poly_Triangulation.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include "kernel/facets/facet_steps.h"

namespace zr::kernel
{
BorderLines::BorderLines(const TopoDS_Shape& body, const IMeshTools_Parameters& fineness)
    : m_fineness(fineness)
{
    TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, m_facesAt);
}

const BorderLines::Line& BorderLines::along(const TopoDS_Edge& edge)
{
    // The map ignores orientation, so both faces at an edge find the same row. The reference holds
    // only until along() adds another edge, as m_lines may then move.
    if (!m_numbers.IsBound(edge)) {
        Line line = known(edge);
        m_numbers.Bind(edge, static_cast<int>(m_lines.size()));
        m_lines.push_back(line.points.empty() ? own(edge) : std::move(line));
    }
    return m_lines[static_cast<std::size_t>(m_numbers.Find(edge))];
}

BorderLines::Line BorderLines::known(const TopoDS_Edge& edge) const
{
    Line line;
    if (!m_facesAt.Contains(edge))
        return line;
    for (const TopoDS_Shape& face : m_facesAt.FindFromKey(edge)) {
        TopLoc_Location place;
        const Handle(Poly_Triangulation) triangles = BRep_Tool::Triangulation(TopoDS::Face(face), place);
        const Handle(Poly_PolygonOnTriangulation) nodes =
            triangles.IsNull() ? nullptr : BRep_Tool::PolygonOnTriangulation(edge, triangles, place);
        // Without parameters the nodes could not be found again on the edge, so the next face is
        // tried.
        if (nodes.IsNull() || !nodes->HasParameters())
            continue;
        for (int i = 1; i <= nodes->NbNodes(); ++i) {
            line.parameters.push_back(nodes->Parameter(i));
            line.points.push_back(triangles->Node(nodes->Node(i)).Transformed(place));
        }
        break;
    }
    return line;
}

const StepGrid& BorderLines::gridOn(const TopoDS_Face& face)
{
    if (!m_grids.IsBound(face))
        m_grids.Bind(face, StepGrid(face, m_fineness));
    return m_grids(face);
}

int BorderLines::stepsBeside(const TopoDS_Edge& edge)
{
    double steps = 1;
    if (BRep_Tool::Degenerated(edge) || BRepAdaptor_Curve(edge).GetType() != GeomAbs_Line ||
        !m_facesAt.Contains(edge))
        return 1;
    for (const TopoDS_Shape& beside : m_facesAt.FindFromKey(edge)) {
        const TopoDS_Face& face = TopoDS::Face(beside);
        if (BRepAdaptor_Surface(face, false).GetType() != GeomAbs_BSplineSurface)
            continue;
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) line = BRep_Tool::CurveOnSurface(edge, face, first, last);
        const StepGrid& grid = gridOn(face);
        const gp_XY way = grid.placeOf(line->Value(last)) - grid.placeOf(line->Value(first));
        // The longer direction on the grid decides: a way of (3.2, 0.4) gives 3.2, rounded up to 4
        // steps.
        steps = std::max({steps, std::fabs(way.X()), std::fabs(way.Y())});
    }
    return static_cast<int>(std::ceil(steps));
}

BorderLines::Line BorderLines::own(const TopoDS_Edge& edge)
{
    Line line;
    const BRepAdaptor_Curve curve(edge);
    line.parameters = stepsAlong(curve, m_fineness);
    // Only straight edges get here, so even parameters are even lengths: 4 steps from 0 to 10 give
    // 0, 2.5, 5, 7.5 and 10.
    if (const int steps = stepsBeside(edge); steps > 1) {
        line.parameters.clear();
        for (int i = 0; i <= steps; ++i)
            line.parameters.push_back(
                std::lerp(curve.FirstParameter(), curve.LastParameter(), double(i) / steps));
    }
    for (const double parameter : line.parameters)
        line.points.push_back(curve.Value(parameter));
    // The curve may miss its vertices by their tolerance. With the points of the vertices, all
    // edges that meet there end in exactly the same place.
    line.points.front() = BRep_Tool::Pnt(TopExp::FirstVertex(edge));
    line.points.back() = BRep_Tool::Pnt(TopExp::LastVertex(edge));
    return line;
}
} // namespace zr::kernel
