#include "kernel/forms/flat_faces.h"

#include <algorithm>
#include <functional>
#include <vector>

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRepGProp.hxx>
#include <BRepTools_ReShape.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Plane.hxx>
#include <gp_Pln.hxx>
#include <GProp_GProps.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopTools_MapOfShape.hxx>

namespace zr::kernel
{
namespace
{
// With the same front. Null: the surface is bent.
Handle(Geom_Plane) planeIfFlat(const TopoDS_Face& face)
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

bool haveCommonCorner(const TopoDS_Face& face)
{
    TopTools_MapOfShape corners;
    for (TopoDS_Iterator wire(face); wire.More(); wire.Next()) {
        TopTools_MapOfShape own;
        for (TopExp_Explorer corner(wire.Value(), TopAbs_VERTEX); corner.More(); corner.Next())
            own.Add(corner.Current());
        if (corners.HasIntersection(own))
            return true;
        corners.Unite(own);
    }
    return false;
}

TopoDS_Face faceWithin(const TopoDS_Shape& wire, const TopoDS_Face& plane)
{
    TopoDS_Shape face = plane.EmptyCopied();
    BRep_Builder().Add(face, wire);
    return TopoDS::Face(face);
}

bool isOutline(const TopoDS_Face& wire) // else a hole
{
    GProp_GProps area;
    BRepGProp::SurfaceProperties(wire, area);
    return area.Mass() > 0;
}

bool liesWithin(const TopoDS_Shape& hole, const TopoDS_Face& outline)
{
    constexpr double near = 1e-7;
    TopExp_Explorer corner(hole, TopAbs_VERTEX);
    const auto isInside = [&] {
        const gp_Pnt place = BRep_Tool::Pnt(TopoDS::Vertex(corner.Current()));
        return BRepClass_FaceClassifier(outline, place, near).State() == TopAbs_IN;
    };
    while (corner.More() && !isInside())
        corner.Next();
    return corner.More();
}

// Each with its holes. None: one of these lies in no outline.
std::vector<TopoDS_Face> facesOfOutlines(const TopoDS_Face& face)
{
    std::vector<TopoDS_Face> outlines;
    std::vector<TopoDS_Shape> holes;
    for (TopoDS_Iterator wire(face); wire.More(); wire.Next())
        if (const TopoDS_Face within = faceWithin(wire.Value(), face); isOutline(within))
            outlines.push_back(within);
        else
            holes.push_back(wire.Value());
    const std::vector<TopoDS_Face> rooms = outlines;
    for (const TopoDS_Shape& hole : holes) {
        const auto around = std::ranges::find_if(rooms, std::bind_front(liesWithin, hole));
        if (around == rooms.end())
            return {};
        BRep_Builder().Add(outlines[static_cast<std::size_t>(around - rooms.begin())], hole);
    }
    return outlines;
}
} // namespace

TopoDS_Shape withOutlinesApart(const TopoDS_Shape& body)
{
    const Handle(BRepTools_ReShape) changes = new BRepTools_ReShape;
    bool isAnyParted = false;
    for (TopExp_Explorer each(body, TopAbs_FACE); each.More(); each.Next()) {
        const TopoDS_Face face = TopoDS::Face(each.Current().Oriented(TopAbs_FORWARD));
        if (BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Plane || !haveCommonCorner(face))
            continue;
        const std::vector<TopoDS_Face> parts = facesOfOutlines(face);
        if (parts.size() < 2)
            continue;
        TopoDS_Compound all;
        BRep_Builder().MakeCompound(all);
        for (const TopoDS_Face& part : parts)
            BRep_Builder().Add(all, part);
        changes->Replace(face, all);
        isAnyParted = true;
    }
    return isAnyParted ? changes->Apply(body) : body;
}

TopoDS_Shape withPlanes(const TopoDS_Shape& body)
{
    const BRep_Builder builder;
    const Handle(BRepTools_ReShape) changes = new BRepTools_ReShape;
    bool isAnyFlat = false;
    for (TopExp_Explorer each(body, TopAbs_FACE); each.More(); each.Next()) {
        const TopoDS_Face face = TopoDS::Face(each.Current().Oriented(TopAbs_FORWARD));
        const Handle(Geom_Plane) plane = planeIfFlat(face);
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
