/*
 * Builds solids over flat areas with sides that lean by an angle, including areas bounded by
 * ellipses and splines. The outer outline becomes a solid, each hole another one that leans the
 * other way, and the holes are cut out. How an outline is built depends on its edges: a single
 * bent edge is joined to its offset curve at the top, while others go to builders that handle
 * several sides. Soundness, volumes and crossings are checked at the end, and a body that fails is
 * refused with an exception, not a null shape.
 */
#include "kernel/bodies/leaning_bodies.h"

#include <cmath>
#include <vector>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepGProp.hxx>
#include <BRepOffsetAPI_ThruSections.hxx>
#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_OffsetCurve.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomConvert_ApproxCurve.hxx>
#include <gp_Pln.hxx>
#include <GProp_GProps.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/bodies/areas.h"
#include "kernel/bodies/leaning_outlines.h"
#include "kernel/bodies/pointed_corners.h"
#include "kernel/edits/edits.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"

namespace zr::kernel
{
namespace
{
double lengthOf(const Handle(Geom_Curve) & curve)
{
    return GCPnts_AbscissaPoint::Length(GeomAdaptor_Curve(curve));
}

// Each point goes square to the curve. Where that bends more sharply, points would pass each other.
bool keepsItsWay(const Handle(Geom_Curve) & curve, const Handle(Geom_Curve) & beside)
{
    constexpr int steps = 200;
    const double first = curve->FirstParameter(), step = (curve->LastParameter() - first) / steps;
    // Where the offset passes the centre of a bend, it runs backwards: an arc of radius 5 moved
    // inwards by 6 does so, moved by 4 it doesn't. Samples decide, 201 of them.
    for (int i = 0; i <= steps; ++i)
        if (curve->DN(first + i * step, 1).Dot(beside->DN(first + i * step, 1)) <= 0)
            return false;
    return true;
}

Handle(Geom_Curve) atTop(const TopoDS_Edge& edge, const gp_Vec& way, const gp_Dir& up, double taper)
{
    constexpr double precision = 1e-6;
    constexpr int mostSpans = 500, degree = 9;
    double first = 0, last = 0;
    const Handle(Geom_Curve) whole = BRep_Tool::Curve(edge, first, last);
    const Handle(Geom_Curve) curve = new Geom_TrimmedCurve(whole, first, last);
    const double distance = way.Dot(up) * std::tan(taper);
    Handle(Geom_Curve) beside = new Geom_OffsetCurve(curve, distance, up);
    // Which side is inwards depends on how the edge runs, so the lengths tell: a positive taper
    // has to shorten the curve, a negative one to lengthen it. If the first try does the opposite,
    // the other side is taken.
    if ((lengthOf(beside) < lengthOf(curve)) != (taper > 0))
        beside = new Geom_OffsetCurve(curve, -distance, up);
    if (!keepsItsWay(curve, beside))
        throw Standard_DomainError("the sides meet below the top");
    // The spline keeps the parameters of the offset curve, so that each point at the top still
    // belongs to its own at the bottom. leaningFrom relies on that.
    const GeomConvert_ApproxCurve smooth(beside, precision, GeomAbs_C1, mostSpans, degree);
    if (!smooth.HasResult())
        throw Standard_DomainError("no curve at the top");
    return Handle(Geom_Curve)::DownCast(smooth.Curve()->Translated(way));
}

constexpr double share = 1e-6; // of a volume, as precisely as it counts

double volumeOf(const TopoDS_Shape& body)
{
    GProp_GProps properties;
    BRepGProp::VolumeProperties(body, properties, share);
    return properties.Mass();
}

TopoDS_Shape bodyWithin(Loop kind, const TopoDS_Wire& outline, const gp_Pln& plane, const gp_Vec& way,
                        double taper, Leaning sides)
{
    const TopoDS_Edge edge = bentEdgeOf(outline);
    if (!edge.IsNull())
        return leaningFrom(edge, plane, way, taper, true);
    const auto pastCorners = [&] { return leaningPastCorners(kind, outline, plane, way, taper); };
    // A null or unsound body isn't an error here: the outline goes on to leaningAlong below.
    if (sides == Leaning::Fitted)
        if (const TopoDS_Shape body = guarded(pastCorners, TopoDS_Shape()); !body.IsNull() && isSound(body))
            return body;
    return sides == Leaning::Fitted || isBent(outline)
               ? leaningAlong(outline, plane, way, taper, true)
               : standingOn(BRepBuilderAPI_MakeFace(plane, outline), way, taper);
}
} // namespace

// Within it, or where it closes.
static bool hasCorners(const BRepAdaptor_Curve& curve)
{
    constexpr double smooth = 1e-6;
    gp_Pnt start, end;
    gp_Vec leaves, arrives;
    curve.D1(curve.FirstParameter(), start, leaves);
    curve.D1(curve.LastParameter(), end, arrives);
    // The directions at the ends are compared only where the ends coincide, so an open curve
    // passes if it's smooth within.
    return curve.NbIntervals(GeomAbs_C1) > 1 ||
           (start.Distance(end) < smooth && leaves.Angle(arrives) > smooth);
}

TopoDS_Edge bentEdgeOf(const TopoDS_Shape& line)
{
    // The shape has to have an edge, as the first is read before More() is asked. After Next(),
    // More() tells whether there is a second.
    TopExp_Explorer edge(line, TopAbs_EDGE);
    const TopoDS_Edge first = TopoDS::Edge(edge.Current().Oriented(TopAbs_FORWARD));
    edge.Next();
    const BRepAdaptor_Curve curve(first);
    const GeomAbs_CurveType type = curve.GetType();
    const bool isPlain = type == GeomAbs_Circle || type == GeomAbs_Line;
    return edge.More() || isPlain || hasCorners(curve) ? TopoDS_Edge() : first;
}

TopoDS_Shape leaningFrom(const TopoDS_Edge& edge, const gp_Pln& plane, const gp_Vec& way, double taper,
                         bool isSolid)
{
    const gp_Dir normal = plane.Axis().Direction();
    // Makes the height positive, so that the sign of the taper alone decides whether the body
    // narrows.
    const gp_Dir up = way.Dot(normal) < 0 ? normal.Reversed() : normal;
    BRepOffsetAPI_ThruSections body(isSolid, true);
    body.CheckCompatibility(false); // both have the same parameters
    body.AddWire(BRepBuilderAPI_MakeWire(edge));
    body.AddWire(BRepBuilderAPI_MakeWire(BRepBuilderAPI_MakeEdge(atTop(edge, way, up, taper)).Edge()));
    return body.Shape();
}

// Their sides are cones, and the kernel seeks for ever where some of these cross.
static bool hasArcsThatMeetAtCorners(const TopoDS_Shape& shape)
{
    constexpr double smooth = 1e-6;
    for (TopExp_Explorer line(shape, TopAbs_WIRE); line.More(); line.Next()) {
        std::vector<TopoDS_Edge> edges;
        for (BRepTools_WireExplorer edge(TopoDS::Wire(line.Current())); edge.More(); edge.Next())
            edges.push_back(edge.Current());
        for (std::size_t i = 0; i < edges.size(); ++i) {
            // The last edge is followed by the first. A full circle is followed by itself, and its
            // radii are parallel there.
            const BRepAdaptor_Curve one(edges[i]), next(edges[(i + 1) % edges.size()]);
            if (one.GetType() != GeomAbs_Circle || next.GetType() != GeomAbs_Circle)
                continue;
            // With true, this is the end in the direction of the wire, not in that of the curve.
            const TopoDS_Vertex corner = TopExp::LastVertex(edges[i], true);
            const auto radiusOf = [&](const BRepAdaptor_Curve& arc) {
                return gp_Vec(arc.Circle().Location(), BRep_Tool::Pnt(corner));
            };
            // Divided by both radii, the cross product is the sine of the angle between them. Arcs
            // that run smoothly on have their radii in one line and give 0; radii 2 and 3 at a
            // right angle give 6 against 6e-6.
            if (radiusOf(one).Crossed(radiusOf(next)).Magnitude() >
                smooth * one.Circle().Radius() * next.Circle().Radius())
                return true;
        }
    }
    return false;
}

bool isBent(const TopoDS_Shape& shape)
{
    for (TopExp_Explorer edge(shape, TopAbs_EDGE); edge.More(); edge.Next())
        if (const GeomAbs_CurveType type = BRepAdaptor_Curve(TopoDS::Edge(edge.Current())).GetType();
            type != GeomAbs_Line && type != GeomAbs_Circle)
            return true;
    return hasArcsThatMeetAtCorners(shape);
}

// Sides that only touch at the top may do so.
static bool crossesItself(const TopoDS_Shape& body, const TopoDS_Face& area, const gp_Vec& way, double taper)
{
    constexpr double belowTop = 0.999;
    // The taper stays, so the sides end at 0.999 of the height with 0.999 of the offset. A pierced
    // body is refused only if its area meets below that height as well.
    const gp_Vec lower = way * belowTop;
    return isPierced(body, facesOf(body)) &&
           meetsBelowTop(area, ZrGeVector3d(lower.X(), lower.Y(), lower.Z()), taper);
}

TopoDS_Shape leaningAlongCurves(const TopoDS_Face& area, const gp_Vec& way, double taper, Leaning sides)
{
    const gp_Pln plane = BRepAdaptor_Surface(area).Plane();
    const TopoDS_Wire outer = BRepTools::OuterWire(area);
    TopoDS_Shape body = bodyWithin(Loop::Outline, outer, plane, way, taper, sides);
    const double whole = volumeOf(body);
    double left = whole;
    for (TopExp_Explorer outline(area, TopAbs_WIRE); outline.More(); outline.Next()) {
        if (outline.Current().IsSame(outer))
            continue;
        // A hole gets wider towards the top where the body gets narrower, hence the opposite
        // taper.
        const TopoDS_Shape hole =
            bodyWithin(Loop::Hole, TopoDS::Wire(outline.Current()), plane, way, -taper, sides);
        left -= volumeOf(hole);
        body = BRepAlgoAPI_Cut(body, hole).Shape();
    }
    // A hole that sticks out or overlaps another one takes away less than its volume. From 1000, a
    // hole of 100 should leave 900; if half of it lies outside, 950 are left, and the difference
    // may only be 0.01.
    const bool holesLieWithin = std::abs(volumeOf(body) - left) < 10 * share * whole;
    if (!isSound(body) || !holesLieWithin || crossesItself(body, area, way, taper))
        throw Standard_DomainError("the sides meet below the top");
    return body;
}
} // namespace zr::kernel
