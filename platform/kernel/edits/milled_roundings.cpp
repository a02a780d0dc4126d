#include "kernel/edits/milled_roundings.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/face_border.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

// What a rounding takes of the border of a face.
struct Strip {
    gp_Pnt from, to;

    bool reachesInto(const Strip& other) const
    {
        const double beyond = to.Distance(other.to);
        return beyond > tolerance &&
               other.from.Distance(to) + beyond < other.from.Distance(other.to) + tolerance;
    }
};

// What lies between a sharp edge and its rounding.
struct Corner {
    TopoDS_Shape body;
    bool isHollow = false; // it is filled
    std::vector<Strip> strips;
};

bool isFlat(const TopoDS_Face& face)
{
    return BRepAdaptor_Surface(face).GetType() == GeomAbs_Plane;
}

bool isOnBorder(const Strip& strip, const TopoDS_Face& face)
{
    for (const double share : {0.5, 1.}) {
        const gp_Vec way(strip.from, strip.to);
        const TopoDS_Vertex place = BRepBuilderAPI_MakeVertex(strip.from.Translated(way * share));
        if (BRepExtrema_DistShapeShape(place, BRepTools::OuterWire(face)).Value() > tolerance)
            return false;
    }
    return true;
}

Corner cornerAt(const TopoDS_Edge& edge, const TopoDS_Face& one, const TopoDS_Face& other, double radius)
{
    if (!isFlat(one) || !isFlat(other) || BRepAdaptor_Curve(edge).GetType() != GeomAbs_Line)
        throw Refusal(Zorv::eNoRoomForRounding);
    const FaceBorder border(edge, one);
    const gp_Pnt start = border.at(0).point, end = border.at(1).point;
    const gp_Vec intoOne = -border.at(0.5).outwards, intoOther = -FaceBorder(edge, other).at(0.5).outwards;
    const double half = intoOne.Angle(intoOther) / 2, reach = radius / std::tan(half);
    std::vector<Strip> strips;
    for (const gp_Pnt& place : {start, end})
        for (const auto& [face, way] : {std::pair{one, intoOne}, {other, intoOther}})
            if (!isOnBorder(strips.emplace_back(place, place.Translated(way * reach)), face))
                throw Refusal(Zorv::eNoRoomForRounding);
    const gp_Pnt first = start.Translated(intoOne * reach), last = start.Translated(intoOther * reach),
                 top = start.Translated((intoOne + intoOther).Normalized() *
                                        (radius / std::sin(half) - radius));
    BRepBuilderAPI_MakeWire outline(BRepBuilderAPI_MakeEdge(start, first),
                                    BRepBuilderAPI_MakeEdge(GC_MakeArcOfCircle(first, top, last).Value()),
                                    BRepBuilderAPI_MakeEdge(last, start));
    const TopoDS_Face section = BRepBuilderAPI_MakeFace(outline.Wire(), true);
    return {BRepPrimAPI_MakePrism(section, gp_Vec(start, end)).Shape(),
            middleOfFace(one).normal.Dot(intoOther) > 0, strips};
}

bool overlap(const std::vector<Corner>& corners)
{
    std::vector<Strip> all;
    for (const Corner& each : corners)
        all.insert(all.end(), each.strips.begin(), each.strips.end());
    return std::ranges::any_of(all, [&](const Strip& one) {
        return std::ranges::any_of(all, [&](const Strip& other) { return one.reachesInto(other); });
    });
}
} // namespace

TopoDS_Shape roundAsMilled(const Shape& solid, const std::vector<EdgeRadius>& edges)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(bodyOf(solid), TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    std::vector<Corner> corners;
    for (const EdgeRadius& each : edges) {
        const TopoDS_Edge edge = edgeAt(solid, each.edge);
        const TopTools_ListOfShape& faces = facesOfEdge.FindFromKey(edge);
        corners.push_back(
            cornerAt(edge, TopoDS::Face(faces.First()), TopoDS::Face(faces.Last()), each.radius));
    }
    if (overlap(corners))
        throw Refusal(Zorv::eNoRoomForRounding);
    TopoDS_Shape body = bodyOf(solid);
    double all = 0, expected = massOf(body).volume;
    for (const auto& [corner, isHollow, strips] : corners) {
        const double volume = massOf(corner).volume;
        all += volume;
        expected += isHollow ? volume : -volume;
        body = combined(isHollow ? Combination::Unite : Combination::Subtract, body, corner);
    }
    constexpr double noticed = 1e-3; // else there is a hole in one
    if (std::abs(massOf(body).volume - expected) > noticed * all)
        throw Refusal(Zorv::eNoRoomForRounding);
    return body;
}
} // namespace zr::kernel
