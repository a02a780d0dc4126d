/*
 * Makes bodies simpler where flat parts are concerned: withPlanes puts true planes in place of
 * flat splines and flat swept faces, and withOutlinesApart cuts plane faces whose wires touch at a
 * corner into one face for each outline. Both look at the faces one by one, turned forward, gather
 * the changes in a BRepTools_ReShape and apply them at the end, and both tell the Journal which
 * face became which. A face that fails a test is left alone, and if none changes, the body that
 * was given comes back. New faces take over the old edges, so neighbours stay joined.
 */
#include "kernel/forms/flat_faces.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRepGProp.hxx>
#include <BRepTools.hxx>
#include <BRepTools_ReShape.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <gp_Lin.hxx>
#include <gp_Pln.hxx>
#include <GProp_GProps.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Wire.hxx>
#include <TopTools_MapOfShape.hxx>

#include "kernel/forms/journal.h"
#include "kernel/measures/face_sums.h"

namespace zr::kernel
{
namespace
{
// As of what is swept round a circle.
bool isFlat(const Geom_SurfaceOfRevolution& surface, double tolerance)
{
    // A straight line at right angles to the axis sweeps a plane. The product is the sine of its
    // lean, so 1e-7 still lets it be 1e-4 off at a distance of 1000.
    const GeomAdaptor_Curve side(surface.BasisCurve());
    return side.GetType() == GeomAbs_Line &&
           std::abs(side.Line().Direction().Dot(surface.Axis().Direction())) < tolerance;
}

bool isFlat(const Geom_BSplineSurface& net, const gp_Pln& plane, double tolerance)
{
    // A spline surface with positive weights stays within the hull of its poles, so it is enough
    // to test these.
    for (int u = 1; u <= net.NbUPoles(); ++u)
        for (int v = 1; v <= net.NbVPoles(); ++v)
            if (plane.Distance(net.Pole(u, v)) > tolerance)
                return false;
    return true;
}

// With the same front. Null: the surface is bent.
Handle(Geom_Plane) planeIfFlat(const TopoDS_Face& face)
{
    constexpr double tolerance = 1e-7;
    Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    if (const auto trimmed = Handle(Geom_RectangularTrimmedSurface)::DownCast(surface))
        surface = trimmed->BasisSurface();
    const auto net = Handle(Geom_BSplineSurface)::DownCast(surface);
    const auto turned = Handle(Geom_SurfaceOfRevolution)::DownCast(surface);
    if (!net && !turned)
        return nullptr;
    double u1 = 0, u2 = 0, v1 = 0, v2 = 0;
    BRepTools::UVBounds(face, u1, u2, v1, v2);
    gp_Pnt middle;
    gp_Vec along, across;
    surface->D1((u1 + u2) / 2, (v1 + v2) / 2, middle, along, across);
    // The order of the product gives the plane the same front as the surface, so the wires keep
    // their sense on it. Where it vanishes, as at a point to which the surface shrinks, there is
    // no front to take.
    const gp_Vec front = along.Crossed(across);
    if (front.Magnitude() < tolerance)
        return nullptr;
    const gp_Pln plane(middle, front);
    const bool lies = net ? isFlat(*net, plane, tolerance) : isFlat(*turned, tolerance);
    return lies ? new Geom_Plane(plane) : nullptr;
}

double sizeOf(const TopoDS_Face& face)
{
    // Signed: a wire that runs the other way round, as a hole does, gives an area below 0.
    GProp_GProps area;
    BRepGProp::SurfaceProperties(face, area);
    return area.Mass();
}

// As a plane has them, which knows neither seams nor places to which an edge shrinks: a ring that was swept
// round a circle gets two outlines of the one that runs along its seam. None: it can't be a plane.
std::vector<TopoDS_Shape> outlinesOnPlane(const TopoDS_Face& face)
{
    const BRep_Builder builder;
    std::vector<TopoDS_Shape> outlines;
    for (TopoDS_Iterator wire(face); wire.More(); wire.Next()) {
        std::vector<TopoDS_Edge> edges;
        for (TopoDS_Iterator each(wire.Value()); each.More(); each.Next())
            edges.push_back(TopoDS::Edge(each.Value()));
        if (std::ranges::any_of(edges, BRep_Tool::Degenerated))
            return {};
        // A seam has two flat curves on its face and is passed twice by the wire. A swept ring has
        // a wire of four edges, circle, seam, circle, seam: two are erased here, and the two
        // circles are left.
        const auto seams =
            std::erase_if(edges, [&](const TopoDS_Edge& edge) { return BRep_Tool::IsClosed(edge, face); });
        if (seams == 0) {
            outlines.push_back(wire.Value());
            continue;
        }
        for (const TopoDS_Edge& edge : edges) {
            // What is left must close by itself. An open arc would need the seam to close it, so
            // the whole face is given up.
            if (!TopExp::FirstVertex(edge).IsSame(TopExp::LastVertex(edge)))
                return {};
            TopoDS_Wire ring;
            builder.MakeWire(ring);
            builder.Add(ring, edge);
            ring.Closed(true);
            outlines.push_back(ring);
        }
    }
    return outlines;
}

// Not what was lofted between two circles beside each other in one plane: it lies there twice.
bool coversAsMuch(const TopoDS_Face& plane, const TopoDS_Face& face)
{
    constexpr double near = 1e-3;
    // Relative to the face: at an area of 200 the two may differ by less than 0.2.
    const double size = sumsOf(face).area;
    return std::abs(sumsOf(plane).area - size) < near * size;
}

bool haveCommonCorner(const TopoDS_Face& face)
{
    TopTools_MapOfShape corners;
    for (TopoDS_Iterator wire(face); wire.More(); wire.Next()) {
        // A corner comes up once for each edge that meets there, so a wire is gathered by itself
        // first. Added straight to the others, it would seem to touch itself.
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
    // The copy keeps the surface, the place and the orientation, but none of the wires.
    TopoDS_Shape face = plane.EmptyCopied();
    BRep_Builder().Add(face, wire);
    return TopoDS::Face(face);
}

bool liesWithin(const TopoDS_Shape& hole, const TopoDS_Face& outline)
{
    constexpr double near = 1e-7;
    TopExp_Explorer corner(hole, TopAbs_VERTEX);
    const auto isInside = [&] {
        const gp_Pnt place = BRep_Tool::Pnt(TopoDS::Vertex(corner.Current()));
        return BRepClass_FaceClassifier(outline, place, near).State() == TopAbs_IN;
    };
    // A corner on the outline's border, as where the two touch, decides nothing, so the search
    // goes on to the next. A hole with no corner strictly inside counts as outside.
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
        if (const TopoDS_Face within = faceWithin(wire.Value(), face); sizeOf(within) > 0) // else a hole
            outlines.push_back(within);
        else
            holes.push_back(wire.Value());
    // Holes are looked for in the outlines as they were, so one that has been added already can't
    // get in the way of the next. The places in both lists are the same.
    const std::vector<TopoDS_Face> rooms = outlines;
    for (const TopoDS_Shape& hole : holes) {
        const auto around = std::ranges::find_if(rooms, std::bind_front(liesWithin, hole));
        if (around == rooms.end())
            return {};
        BRep_Builder().Add(outlines[static_cast<std::size_t>(around - rooms.begin())], hole);
    }
    return outlines;
}

// What was swept round a circle may lean by so little that it counts as flat, and be seen to at its far end.
void letReach(const TopoDS_Shape& outline, const gp_Pln& plane)
{
    constexpr int samples = 8;
    constexpr double reserve = 1.5;
    const BRep_Builder builder;
    for (TopExp_Explorer each(outline, TopAbs_EDGE); each.More(); each.Next()) {
        const TopoDS_Edge edge = TopoDS::Edge(each.Current());
        const BRepAdaptor_Curve line(edge);
        double farthest = 0;
        for (int i = 0; i <= samples; ++i)
            farthest =
                std::max(farthest, plane.Distance(line.Value(std::lerp(
                                       line.FirstParameter(), line.LastParameter(), double(i) / samples))));
        if (farthest <= BRep_Tool::Tolerance(edge))
            continue;
        // The nine samples may miss the farthest place, hence the reserve: 1e-4 gives 1.5e-4. A
        // vertex has to reach at least as far as its edges, so it is widened too. The edges are
        // the body's own, so their other faces see the change as well.
        builder.UpdateEdge(edge, reserve * farthest);
        for (const TopoDS_Vertex& corner : {TopExp::FirstVertex(edge), TopExp::LastVertex(edge)})
            builder.UpdateVertex(corner, reserve * farthest);
    }
}
} // namespace

TopoDS_Shape withOutlinesApart(const TopoDS_Shape& body)
{
    const Handle(BRepTools_ReShape) changes = new BRepTools_ReShape;
    bool isAnyParted = false;
    for (TopExp_Explorer each(body, TopAbs_FACE); each.More(); each.Next()) {
        // Turned forward, as a reversed face would hand out its wires reversed and holes would
        // pass for outlines. BRepTools_ReShape turns the new face where the body has the old one
        // reversed.
        const TopoDS_Face face = TopoDS::Face(each.Current().Oriented(TopAbs_FORWARD));
        if (BRepAdaptor_Surface(face, false).GetType() != GeomAbs_Plane || !haveCommonCorner(face))
            continue;
        const std::vector<TopoDS_Face> parts = facesOfOutlines(face);
        // One part means that there is nothing to cut, and none that a hole found no outline.
        if (parts.size() < 2)
            continue;
        // The exchange takes one shape for another, so the parts go in together as a compound.
        TopoDS_Compound all;
        BRep_Builder().MakeCompound(all);
        for (const TopoDS_Face& part : parts) {
            BRep_Builder().Add(all, part);
            Journal::replace(face, part);
        }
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
        // No plane gives no outlines either, so the one test below covers both.
        const std::vector<TopoDS_Shape> outlines =
            plane.IsNull() ? std::vector<TopoDS_Shape>() : outlinesOnPlane(face);
        if (outlines.empty())
            continue;
        TopoDS_Face flat;
        builder.MakeFace(flat, plane, BRep_Tool::Tolerance(face));
        for (const TopoDS_Shape& outline : outlines)
            builder.Add(flat, outline);
        // This has to come before letReach, which changes edges in place: a face that is turned
        // down here must leave the body as it was.
        if (!coversAsMuch(flat, face))
            continue;
        for (const TopoDS_Shape& outline : outlines)
            letReach(outline, plane->Pln());
        changes->Replace(face, flat);
        Journal::replace(face, flat);
        isAnyFlat = true;
    }
    return isAnyFlat ? changes->Apply(body) : body;
}
} // namespace zr::kernel
