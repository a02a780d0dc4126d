/*
 * Rounds straight edges between flat faces by building, for each, the body between the sharp edge
 * and its arc, and then cutting it off or filling it in. cornerAt builds that body and notes the
 * strips it takes of the faces' borders at both ends. The strips are first checked against the
 * border of their face and then against each other, and any misfit ends in a Refusal. Only when
 * all corners have passed is the solid changed.
 */
#include "kernel/edits/milled_roundings.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTools.hxx>
#include <gp_Pln.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/edits/corner_fills.h"
#include "kernel/edits/weighed_body.h"
#include "kernel/forms/points.h"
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
        // True if this strip ends within the other one, short of its end. On a border 10 long,
        // strips from 0 to 6 and from 10 to 4 overlap: 4 + 2 is the 6 of the other. From 0 to 5
        // and from 10 to 5 they just meet, which is allowed and leaves nothing of the face.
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

bool isOnBorder(const Strip& strip, const TopoDS_Face& face)
{
    // The end alone would not do: it may lie on the border while the way to it doesn't.
    for (const double share : {0.5, 1.}) {
        const gp_Vec way(strip.from, strip.to);
        const TopoDS_Vertex place = BRepBuilderAPI_MakeVertex(strip.from.Translated(way * share));
        if (BRepExtrema_DistShapeShape(place, BRepTools::OuterWire(face)).Value() > tolerance)
            return false;
    }
    return true;
}

// The plane of the only other face there; else it ends squarely.
gp_Pln endAt(const gp_Pnt& place, const gp_Vec& along, const TopoDS_Shape& body, const TopoDS_Face& one,
             const TopoDS_Face& other)
{
    constexpr double steepest = 0.1; // between the directions
    std::vector<TopoDS_Face> beyond;
    for (const TopoDS_Face& face : facesOf(body))
        for (TopExp_Explorer corner(face, TopAbs_VERTEX); corner.More(); corner.Next())
            if (!face.IsSame(one) && !face.IsSame(other) &&
                BRep_Tool::Pnt(TopoDS::Vertex(corner.Current())).Distance(place) < tolerance) {
                // The explorer meets a vertex once for each edge that ends there. Without the
                // break one face would count twice, and the end would be taken as square.
                beyond.push_back(face);
                break;
            }
    if (beyond.size() != 1 || !isFlat(beyond.front()))
        return {place, along};
    const gp_Pln plane = BRepAdaptor_Surface(beyond.front()).Plane();
    // A plane that runs within about 6 degrees of the edge is not used: onPlane divides by this
    // product, and the end would lie far away.
    return std::fabs(plane.Axis().Direction().Dot(along)) > steepest ? plane : gp_Pln(place, along);
}

gp_Pnt onPlane(const gp_Pln& plane, const gp_Pnt& place, const gp_Vec& along)
{
    // Moves the place only along the given direction: the distance to the plane, divided by the
    // share of that direction in the normal. 3 away with a share of 0.5 is a way of 6.
    const gp_Vec normal(plane.Axis().Direction());
    return place.Translated(along * (gp_Vec(place, plane.Location()).Dot(normal) / along.Dot(normal)));
}

Corner cornerAt(const TopoDS_Shape& body, const TopoDS_Edge& edge, const TopoDS_Face& one,
                const TopoDS_Face& other, double radius)
{
    // With flat faces and a straight edge the directions into the faces are the same all along, so
    // one look at the middle is enough.
    if (!isFlat(one) || !isFlat(other) || BRepAdaptor_Curve(edge).GetType() != GeomAbs_Line)
        throw Refusal(Zorv::eNoRoomForRounding);
    const FaceBorder border(edge, one);
    const gp_Pnt start = border.at(0).point, end = border.at(1).point;
    const gp_Vec intoOne = -border.at(0.5).outwards, intoOther = -FaceBorder(edge, other).at(0.5).outwards,
                 along = gp_Vec(start, end).Normalized();
    const CornerBlend rounding = SharpCorner{start, intoOne, intoOther}.rounding(radius);
    const std::array ends{endAt(start, along, body, one, other), endAt(end, along, body, one, other)};
    std::vector<Strip> strips;
    double beyond = 0; // the ends of the edge
    for (const gp_Pln& plane : ends)
        for (const auto& [face, way] : {std::pair{one, intoOne}, {other, intoOther}}) {
            // From the end of the edge to where the arc leaves the face, both shifted onto the end
            // plane. inOne serves for both faces, as an arc touches two planes equally far from
            // their common edge.
            const Strip strip{onPlane(plane, start, along),
                              onPlane(plane, start.Translated(way * rounding.inOne), along)};
            if (!isOnBorder(strip, face))
                throw Refusal(Zorv::eNoRoomForRounding);
            strips.push_back(strip);
            beyond = std::max(beyond, std::fabs(gp_Vec(strip.from, strip.to).Dot(along)));
        }
    // Slanted ends reach past the edge, so the bar is made longer at both ends and then trimmed by
    // the end planes. An edge of 20 with strips that lean 5 along it gets a bar of 30 that starts
    // 5 before it.
    const TopoDS_Shape bar = straightFill({start.Translated(along * -beyond), intoOne, intoOther},
                                          along * (start.Distance(end) + 2 * beyond), rounding);
    // If the other face rises on the outer side of the first one, the corner is an inner one and
    // gets filled. Square ends need no trimming.
    return {beyond > tolerance ? withoutBeyond(withoutBeyond(bar, ends[0], -along), ends[1], along) : bar,
            middleOfFace(one).normal.Dot(intoOther) > 0, strips};
}

bool overlap(const std::vector<Corner>& corners)
{
    std::vector<Strip> all;
    for (const Corner& each : corners)
        all.insert(all.end(), each.strips.begin(), each.strips.end());
    // A strip is also compared with itself, which does no harm: its ends coincide, so it doesn't
    // reach into itself.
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
        corners.push_back(cornerAt(bodyOf(solid), edge, TopoDS::Face(faces.First()),
                                   TopoDS::Face(faces.Last()), each.radius));
    }
    if (overlap(corners))
        throw Refusal(Zorv::eNoRoomForRounding);
    // All corners were measured on the solid as given, so none of them sees what another one has
    // changed.
    WeighedBody body(bodyOf(solid));
    for (const auto& [corner, isHollow, strips] : corners) { // whole: else there is a hole in one
        const double volume = massOf(corner).volume;
        isHollow ? body.fill(corner, volume) : body.cut(corner, volume);
    }
    return body.result();
}
} // namespace zr::kernel
