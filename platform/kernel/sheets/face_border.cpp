/*
 * Describes an edge as the border of one face: where a place on it lies, which way leads out of
 * the face there, and how the face bends in that direction. The constructor ties the edge to its
 * curve in the face's parameters, on which the other methods rely. faceBeside finds a face for an
 * edge.
 */
#include "kernel/sheets/face_border.h"

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Curve.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

namespace zr::kernel
{
// The face is turned forward first, so that the edge's orientation refers to the surface's own
// normal. The edge is taken as the face holds it, not as it was passed.
FaceBorder::FaceBorder(const TopoDS_Edge& edge, const TopoDS_Face& face)
    : m_face(TopoDS::Face(face.Oriented(TopAbs_FORWARD))), m_isReversed(face.Orientation() == TopAbs_REVERSED)
{
    for (TopExp_Explorer each(m_face, TopAbs_EDGE); each.More(); each.Next())
        if (each.Current().IsSame(edge))
            m_edge = TopoDS::Edge(each.Current());
    if (!m_edge.IsNull())
        m_flat = BRep_Tool::CurveOnSurface(m_edge, m_face, m_first, m_last);
    // Also catches an edge that wasn't found, as m_flat stays null then.
    if (m_flat.IsNull())
        throw Standard_DomainError("the edge belongs to another face");
}

gp_Pnt2d FaceBorder::flatAt(double share) const
{
    return m_flat->Value(parameterAt(share));
}

FaceBorder::Place FaceBorder::at(double share) const
{
    gp_Pnt point;
    gp_Vec along, u, v, uu, vv, uv;
    BRepAdaptor_Curve(m_edge).D1(parameterAt(share), point, along);
    const gp_Pnt2d flat = flatAt(share);
    BRepAdaptor_Surface(m_face, false).D2(flat.X(), flat.Y(), point, u, v, uu, vv, uv);
    const gp_Vec normal = u.Crossed(v).Normalized();
    // The face lies to the left of its edges.
    const gp_Vec outwards =
        along.Crossed(normal).Normalized() * (m_edge.Orientation() == TopAbs_REVERSED ? -1 : 1);
    const double area = u.Crossed(v).Dot(normal);
    // Splits outwards into shares of u and v, which weight the second derivatives. On a cylinder
    // of radius 10, bend is 0 along the axis and 0.1 in size round it.
    const double inU = outwards.Crossed(v).Dot(normal) / area, inV = u.Crossed(outwards).Dot(normal) / area;
    const double bend = (uu * (inU * inU) + uv * (2 * inU * inV) + vv * (inV * inV)).Dot(normal);
    return {point, outwards, normal * bend, normal};
}

FaceBorder::Foot FaceBorder::footOf(const gp_Pnt& point) const
{
    double first = 0, last = 0, parameter = 0;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(m_edge, first, last);
    gp_Pnt foot;
    const double distance =
        ShapeAnalysis_Curve().Project(curve, point, Precision::Confusion(), foot, parameter, first, last);
    // For a range from 2 to 6, parameter 3 gives the share 0.25.
    return {(parameter - first) / (last - first), distance};
}

TopoDS_Face faceBeside(const TopoDS_Shape& body, const TopoDS_Edge& edge)
{
    // An edge between two faces gets the one the explorer reaches first.
    for (TopExp_Explorer face(body, TopAbs_FACE); face.More(); face.Next())
        for (TopExp_Explorer each(face.Current(), TopAbs_EDGE); each.More(); each.Next())
            if (each.Current().IsSame(edge))
                return TopoDS::Face(face.Current());
    throw Standard_DomainError("an edge without a face");
}
} // namespace zr::kernel
