/*
 * Gives each edge one line of points and keeps it under a number. On the first asking, along takes
 * the line from a face that has facets already, or else lets own step along the curve; later
 * askings get the same line.
 */
#include "kernel/border_lines.h"

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <Poly_PolygonOnTriangulation.hxx>
#include <Poly_Triangulation.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include "kernel/facet_steps.h"

namespace zr::kernel
{
BorderLines::BorderLines(const TopoDS_Shape& body, const IMeshTools_Parameters& fineness)
    : m_fineness(fineness)
{
    TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, m_facesAt);
}

// The reference holds only until a call for another edge, which may move the lines.
const BorderLines::Line& BorderLines::along(const TopoDS_Edge& edge)
{
    if (!m_numbers.IsBound(edge)) {
        Line line = known(edge);
        // The number is the place that the line takes in the next step.
        m_numbers.Bind(edge, static_cast<int>(m_lines.size()));
        m_lines.push_back(line.points.empty() ? own(edge) : std::move(line));
    }
    return m_lines[static_cast<std::size_t>(m_numbers.Find(edge))];
}

BorderLines::Line BorderLines::known(const TopoDS_Edge& edge) const
{
    Line line;
    // An edge that isn't of the body gets a line of its own.
    if (!m_facesAt.Contains(edge))
        return line;
    for (const TopoDS_Shape& face : m_facesAt.FindFromKey(edge)) {
        TopLoc_Location place;
        const Handle(Poly_Triangulation) triangles = BRep_Tool::Triangulation(TopoDS::Face(face), place);
        const Handle(Poly_PolygonOnTriangulation) nodes =
            triangles.IsNull() ? nullptr : BRep_Tool::PolygonOnTriangulation(edge, triangles, place);
        if (nodes.IsNull() || !nodes->HasParameters())
            continue;
        for (int i = 1; i <= nodes->NbNodes(); ++i) {
            line.parameters.push_back(nodes->Parameter(i));
            // The nodes are in the coordinates of the face, and place brings them to where the
            // body is.
            line.points.push_back(triangles->Node(nodes->Node(i)).Transformed(place));
        }
        break;
    }
    return line;
}

BorderLines::Line BorderLines::own(const TopoDS_Edge& edge) const
{
    Line line;
    const BRepAdaptor_Curve curve(edge);
    line.parameters = stepsAlong(curve, m_fineness);
    for (const double parameter : line.parameters)
        line.points.push_back(curve.Value(parameter));
    // The ends come from the corners and not from the curve, so that all edges at a corner meet in
    // exactly one point. Both calls disregard the orientation of the edge, as the parameters do.
    line.points.front() = BRep_Tool::Pnt(TopExp::FirstVertex(edge));
    line.points.back() = BRep_Tool::Pnt(TopExp::LastVertex(edge));
    return line;
}
} // namespace zr::kernel
