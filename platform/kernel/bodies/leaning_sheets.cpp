/*
 * Turns a line and a way into the leaning faces that stand on the line, without bottom or top. A
 * closed line becomes a flat face, then a leaning solid, whose faces square to the way are dropped
 * before the rest is sewn. An open line first gets its ends and plane in OpenLine. A single bent
 * edge or a bent line is then handed on to other builders, while other lines get a thin body
 * beside them, of which the sides on the line are tilted, taken out and sewn.
 */
#include "kernel/bodies/leaning_sheets.h"

#include <cmath>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_FindPlane.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepGProp.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepOffsetAPI_MakeOffset.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <Geom_Plane.hxx>
#include <GProp_GProps.hxx>
#include <Precision.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/bodies/leaning_bodies.h"
#include "kernel/bodies/leaning_outlines.h"
#include "kernel/edits/edits.h"
#include "kernel/forms/forms.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"

namespace zr::kernel
{
namespace
{
// The centre of mass of the edges, weighted by their length: how many edges there are doesn't
// shift it, and for a bent line it lies off the line.
gp_Pnt middleOf(const TopoDS_Shape& line)
{
    GProp_GProps properties;
    BRepGProp::LinearProperties(line, properties);
    return properties.CentreOfMass();
}

// To the side on which its ends would be joined; from a straight line to its left, seen against the way.
gp_Vec inwardsFrom(const TopoDS_Wire& line, const gp_Pnt& start, const gp_Pnt& end, const gp_Dir& up)
{
    const gp_Vec chord(start, end), left = gp_Vec(up).Crossed(chord);
    const gp_Vec toChord(middleOf(line), start.Translated(chord / 2));
    // With up at Z and a chord from (0,0) to (10,0), left is (0,10). A line that bulges to a
    // middle of (5,2) gives toChord (0,-2) and a product of -20, so the result is (0,-10), back
    // towards the chord. The limit grows with the chord squared, as left is as long as the chord;
    // rounding on a straight line thus can't flip it.
    return toChord.Dot(left) < -1e-7 * chord.SquareMagnitude() ? -left : left;
}

// Compares the length of the line, which is what Mass gives here, with the distance of its ends: a
// line that bends anywhere is longer.
bool isStraight(const TopoDS_Wire& line, const gp_Pnt& start, const gp_Pnt& end)
{
    GProp_GProps properties;
    BRepGProp::LinearProperties(line, properties);
    const double length = start.Distance(end);
    return properties.Mass() < length * (1 + 1e-9) + Precision::Confusion();
}

gp_Pln planeOf(const TopoDS_Wire& line, const gp_Pnt& start, const gp_Pnt& end, const gp_Vec& way)
{
    const BRepBuilderAPI_FindPlane found(line);
    if (found.Found()) {
        const gp_Dir normal = found.Plane()->Axis().Direction();
        // The normal is turned to the side of the way, as both the left side and the sign of the
        // lean are read from it.
        return {start, normal.Dot(gp_Dir(way)) < 0 ? normal.Reversed() : normal};
    }
    if (!isStraight(line, start, end))
        throw Refusal(Zorv::eNotPlanar);
    // A straight line lies in many planes. This takes the one whose normal is the part of the way
    // square to the line: along (10,0,0) and way (3,0,5) give (0,0,500), so Z. A way that runs
    // along the line leaves no normal.
    const gp_Vec along(start, end);
    return {start, gp_Dir(along.Crossed(way).Crossed(along))};
}

struct OpenLine {
    TopoDS_Wire wire;
    TopoDS_Vertex start, end;
    gp_Pln plane;

    OpenLine(const TopoDS_Wire& line, const gp_Vec& way) : wire(line)
    {
        // The ends have to be known before the plane, which starts at one and is measured between
        // both.
        TopExp::Vertices(line, start, end);
        plane = planeOf(line, BRep_Tool::Pnt(start), BRep_Tool::Pnt(end), way);
    }

    // On the side that this leads to.
    TopoDS_Wire beside(const gp_Vec& side, double distance) const
    {
        BRepOffsetAPI_MakeOffset maker(BRepBuilderAPI_MakeFace(plane, wire, false), GeomAbs_Intersection,
                                       true);
        maker.Perform(distance);
        // Which sign leads to which side depends on the line, so the first try is measured by
        // where its middle went, and done again with the other sign if that was wrong.
        if (gp_Vec(middleOf(wire), middleOf(maker.Shape())).Dot(side) < 0)
            maker.Perform(-distance);
        return TopoDS::Wire(maker.Shape());
    }

    TopoDS_Face areaTo(const TopoDS_Wire& other) const
    {
        TopoDS_Vertex first, last;
        TopExp::Vertices(other, first, last);
        // The other line may run in the opposite sense. Its ends are paired by distance, or the
        // two joining edges would cross and bound no area.
        const gp_Pnt corner = BRep_Tool::Pnt(start);
        if (corner.Distance(BRep_Tool::Pnt(first)) > corner.Distance(BRep_Tool::Pnt(last)))
            std::swap(first, last);
        TopTools_ListOfShape border;
        for (const TopoDS_Wire& each : {wire, other})
            for (TopExp_Explorer edge(each, TopAbs_EDGE); edge.More(); edge.Next())
                border.Append(edge.Current());
        border.Append(BRepBuilderAPI_MakeEdge(start, first).Edge());
        border.Append(BRepBuilderAPI_MakeEdge(end, last).Edge());
        BRepBuilderAPI_MakeWire outline;
        outline.Add(border);
        return BRepBuilderAPI_MakeFace(plane, outline.Wire());
    }
};

// Arcs become cones only where their axis runs exactly that way: on a slope the last digits part both.
gp_Vec squareToPlane(const gp_Vec& way, const gp_Pln& plane)
{
    constexpr double rounding = 1e-7;
    const gp_Vec normal(plane.Axis().Direction());
    // A way within 1e-7 radians of the normal, or of its opposite, is replaced by its part along
    // the normal, which keeps its sense. Any other way comes back unchanged.
    return way.IsParallel(normal, rounding) ? normal * way.Dot(normal) : way;
}

// Those of a thin body behind the line lean away from it, but for its ends.
TopoDS_Shape sidesOfOpen(const TopoDS_Wire& wire, const gp_Vec& given, double taper)
{
    const OpenLine line(wire, given);
    const gp_Vec way = squareToPlane(given, line.plane);
    if (const TopoDS_Edge edge = bentEdgeOf(wire); !edge.IsNull())
        return leaningFrom(edge, line.plane, way, taper, false);
    if (isBent(wire))
        return leaningAlong(wire, line.plane, way, taper, false);
    const gp_Vec inwards = inwardsFrom(wire, BRep_Tool::Pnt(line.start), BRep_Tool::Pnt(line.end),
                                       line.plane.Axis().Direction());
    // Above 0 the thin body lies outwards of the line, below 0 inwards. Either way its sides on
    // the line have to tilt away from it, which is why the angle below has one sign for both. A
    // way of 500 makes it 0.5 thick.
    const TopoDS_Wire behind = line.beside(inwards * -taper, way.Magnitude() / 1000);
    BRepPrimAPI_MakePrism body(line.areaTo(behind), way, true);
    BRepOffsetAPI_DraftAngle leaning(body.Shape());
    TopTools_ListOfShape sides;
    for (TopExp_Explorer edge(wire, TopAbs_EDGE); edge.More(); edge.Next())
        for (const TopoDS_Shape& side : body.Generated(edge.Current())) {
            // The neutral plane is that of the line, so the sides turn about the line and it stays
            // where it is.
            leaning.Add(TopoDS::Face(side), gp_Dir(way), -std::abs(taper), line.plane);
            sides.Append(side);
        }
    if (!isSound(leaning.Shape()))
        throw Standard_DomainError("the sides meet below the top");
    BRepBuilderAPI_Sewing sheet;
    for (const TopoDS_Shape& side : sides)
        sheet.Add(leaning.ModifiedShape(side));
    sheet.Perform();
    return sheet.SewedShape();
}

// A solid that leans, without its bottom and top.
TopoDS_Shape sidesOfClosed(const TopoDS_Wire& line, const gp_Vec& way, double taper)
{
    // Takes flat lines alone: with another there is no face to convert, which throws.
    const TopoDS_Face base = BRepBuilderAPI_MakeFace(line, true);
    BRepBuilderAPI_Sewing sides;
    for (const TopoDS_Face& face : facesOf(standingOn(base, way, taper))) {
        const BRepAdaptor_Surface surface(face);
        // Bottom and top are known as planes whose axis is parallel to the way. A curved face
        // stays, whatever its axis.
        if (surface.GetType() != GeomAbs_Plane ||
            !surface.Plane().Axis().Direction().IsParallel(gp_Dir(way), 1e-6))
            sides.Add(face);
    }
    sides.Perform();
    return sides.SewedShape();
}
} // namespace

TopoDS_Shape leaningSides(const TopoDS_Wire& line, const gp_Vec& way, double taper)
{
    // Goes by the closed flag of the wire, not by the distance of its ends.
    return line.Closed() ? sidesOfClosed(line, way, taper) : sidesOfOpen(line, way, taper);
}
} // namespace zr::kernel
