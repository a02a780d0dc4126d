#include "kernel/forms/flat_faces.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepTools_ReShape.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Plane.hxx>
#include <gp_Pln.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Iterator.hxx>

namespace zr::kernel
{
namespace
{
// With the same front. Null: the surface is bent.
Handle(Geom_Plane) planeOf(const TopoDS_Face& face)
{
    constexpr double tolerance = 1e-7;
    const auto net = Handle(Geom_BSplineSurface)::DownCast(BRep_Tool::Surface(face));
    if (!net)
        return nullptr;
    double u1 = 0, u2 = 0, v1 = 0, v2 = 0;
    net->Bounds(u1, u2, v1, v2);
    gp_Pnt middle;
    gp_Vec along, across;
    net->D1((u1 + u2) / 2, (v1 + v2) / 2, middle, along, across);
    const gp_Vec front = along.Crossed(across);
    if (front.Magnitude() < tolerance)
        return nullptr;
    const gp_Pln plane(middle, front);
    for (int u = 1; u <= net->NbUPoles(); ++u)
        for (int v = 1; v <= net->NbVPoles(); ++v)
            if (plane.Distance(net->Pole(u, v)) > tolerance)
                return nullptr;
    return new Geom_Plane(plane);
}

// Planes have neither seams nor places to which an edge shrinks.
bool hasOnlyWholeEdges(const TopoDS_Face& face)
{
    for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next())
        if (const TopoDS_Edge& edge = TopoDS::Edge(each.Current());
            BRep_Tool::Degenerated(edge) || BRep_Tool::IsClosed(edge, face))
            return false;
    return true;
}
} // namespace

TopoDS_Shape withPlanes(const TopoDS_Shape& body)
{
    const BRep_Builder builder;
    const Handle(BRepTools_ReShape) changes = new BRepTools_ReShape;
    bool isAnyFlat = false;
    for (TopExp_Explorer each(body, TopAbs_FACE); each.More(); each.Next()) {
        const TopoDS_Face face = TopoDS::Face(each.Current().Oriented(TopAbs_FORWARD));
        const Handle(Geom_Plane) plane = planeOf(face);
        if (plane.IsNull() || !hasOnlyWholeEdges(face))
            continue;
        TopoDS_Face flat;
        builder.MakeFace(flat, plane, BRep_Tool::Tolerance(face));
        for (TopoDS_Iterator wire(face); wire.More(); wire.Next())
            builder.Add(flat, wire.Value());
        changes->Replace(face, flat);
        isAnyFlat = true;
    }
    return isAnyFlat ? changes->Apply(body) : body;
}
} // namespace zr::kernel
