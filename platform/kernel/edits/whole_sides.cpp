/*
 * Rounds or bevels edges where the cut takes a whole side, or ends just where something else
 * begins. For each edge it works out how far the cut reaches on both sides, and keeps the reaches
 * that end at a border or meet another. Depending on these, the edges are cut one border after the
 * other, the solid is made a little longer first and trimmed later, or it is parted there and its
 * halves are cut and joined. Volumes are compared on the way, so that a step which lost or took
 * too much ends in a refusal. Edges are numbered by shape, so the cuts are carried over to every
 * new one.
 */
#include "kernel/edits/whole_sides.h"

#include <algorithm>
#include <cmath>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <gp_Pln.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "geometry/curves3d.h"
#include "geometry/plane.h"
#include "kernel/bodies/areas.h"
#include "kernel/bodies/booleans.h"
#include "kernel/forms/points.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/face_border.h"
#include "modeler/shape/same_parts.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

// Where a rounding that needs all of a side leaves it.
struct Reach {
    // Measured from the middle of the edge, which stands for its whole length.
    gp_Pnt end;
    gp_Vec way; // 1 long, from the edge
    TopoDS_Face side;
    bool meetsOther = false; // which comes from the other border of the side
};

double distanceBetween(const gp_Pnt& place, const TopoDS_Shape& shape)
{
    return BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(place).Vertex(), shape).Value();
}

// On one side two cuts come from opposite borders and end at the same line: on a side 10 wide, for
// example, both take 5. The ends needn't be the same point, as they are compared along the way
// alone.
bool meet(const Reach& one, const Reach& other)
{
    return one.side.IsSame(other.side) && one.way.IsOpposite(other.way, tolerance) &&
           std::abs(gp_Vec(one.end, other.end).Dot(one.way)) < tolerance;
}

// The borders of holes in the side count as well as the outer one.
bool isAtBorder(const Reach& reach)
{
    for (TopExp_Explorer border(reach.side, TopAbs_WIRE); border.More(); border.Next())
        if (distanceBetween(reach.end, border.Current()) < tolerance)
            return true;
    return false;
}

// How much of the side goes.
double lengthOn(const TopoDS_Face& side, double angle, double radius, const Shape& solid,
                const EdgeCuts& cuts)
{
    // Without a named face it is a rounding. It touches the side at r / tan(angle / 2) from the
    // edge: for a right angle that is r itself, for 60 degrees about 1.73 r.
    if (cuts.face < 0)
        return radius / std::tan(angle / 2);
    const std::vector<TopoDS_Face> faces = facesOf(bodyOf(solid));
    return faces.at(static_cast<std::size_t>(cuts.face)).IsSame(side) ? cuts.inFace : radius;
}

TopoDS_Shape cutEdges(const Shape& solid, const EdgeCuts& cuts)
{
    if (cuts.face < 0)
        return roundEdges(solid, cuts.edges);
    std::vector<int> edges;
    std::ranges::transform(cuts.edges, std::back_inserter(edges), &EdgeRadius::edge);
    // A bevel has one width for all its edges, taken from the first; a rounding has a radius for
    // each.
    return bevelEdges(solid, edges, cuts.face, cuts.inFace, cuts.edges.front().radius);
}

std::vector<Reach> reachesOf(const Shape& solid, const EdgeCuts& cuts)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(bodyOf(solid), TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    std::vector<Reach> all, whole;
    for (const auto& [number, radius] : cuts.edges) {
        const TopoDS_Edge edge = edgeAt(solid, number);
        const TopTools_ListOfShape& sides = facesOfEdge.FindFromKey(edge);
        // An edge without exactly two faces has no pair of sides to measure.
        if (sides.Extent() != 2)
            continue;
        const TopoDS_Face one = TopoDS::Face(sides.First()), other = TopoDS::Face(sides.Last());
        const gp_Vec outOfOne = FaceBorder(edge, one).at(0.5).outwards,
                     outOfOther = FaceBorder(edge, other).at(0.5).outwards;
        const gp_Pnt middle = FaceBorder(edge, one).at(0.5).point;
        const double angle = outOfOne.Angle(outOfOther);
        // The border's direction leads out of the side, so the reach goes against it, into the
        // side.
        for (const auto& [side, out] : {std::pair{one, outOfOne}, {other, outOfOther}})
            all.push_back({middle.Translated(out * -lengthOn(side, angle, radius, solid, cuts)), -out, side});
    }
    // A partner may come later in the list, so all reaches are gathered before they are compared.
    // Those that end in the midst of a side without meeting another cause no trouble, and are
    // dropped.
    for (Reach& reach : all) {
        reach.meetsOther = std::ranges::any_of(all, [&](const Reach& other) { return meet(reach, other); });
        if (reach.meetsOther || isAtBorder(reach))
            whole.push_back(reach);
    }
    return whole;
}

// The side can go on beyond it.
bool isEndOf(const Reach& reach, const TopoDS_Face& face)
{
    const BRepAdaptor_Surface surface(face);
    // The face looks where the reach goes, and the reach ends on it: the side stops at this face,
    // and can be made longer by building on it.
    return surface.GetType() == GeomAbs_Plane && middleOfFace(face).normal.IsParallel(reach.way, tolerance) &&
           middleOfFace(face).normal.Dot(reach.way) > 0 && distanceBetween(reach.end, face) < tolerance;
}

void expectVolume(const TopoDS_Shape& body, double volume)
{
    constexpr double noticed = 1e-6;
    // The limit is a share of the whole: 0.001 for a volume of 1000.
    if (std::abs(massOf(body).volume - volume) > noticed * volume)
        throw Refusal(Zorv::eNoRoomForRounding);
}

// Without edges that it lacks.
EdgeCuts onOther(const Shape& shape, const Shape& solid, EdgeCuts cuts)
{
    // Numbers hold for one shape, so each edge is looked up by its likeness in the other. Below 0
    // means that it isn't there.
    for (EdgeRadius& each : cuts.edges)
        each.edge = edgeLike(shape, solid, each.edge);
    std::erase_if(cuts.edges, [](const EdgeRadius& each) { return each.edge < 0; });
    if (cuts.face >= 0 && !cuts.edges.empty())
        cuts.face = faceLike(shape, solid, cuts.face);
    // The face of the bevel wasn't found. Below 0 the cuts would be taken for a rounding, so none
    // are left.
    if (cuts.face < 0 && cuts.inFace > 0)
        cuts.edges.clear();
    return cuts;
}

double lengthOf(const Shape& solid, const EdgeCuts& cuts)
{
    double length = 0;
    for (const EdgeRadius& each : cuts.edges)
        length += solid.edgeCurve(each.edge)->length();
    return length;
}

// The sides go on beyond the faces in which they end, until they are cut.
TopoDS_Shape cutLonger(const Shape& solid, const EdgeCuts& cuts)
{
    const std::vector<Reach> reaches = reachesOf(solid, cuts);
    // An eighth of the largest radius, as 1 for 8, gives the cut some side to end on. There must
    // be at least one edge.
    const double strip = std::ranges::max_element(cuts.edges, {}, &EdgeRadius::radius)->radius / 8;
    TopoDS_Shape body = bodyOf(solid);
    std::vector<TopoDS_Shape> extensions;
    // A face is built on once, even if several reaches end there.
    for (const TopoDS_Face& face : facesOf(bodyOf(solid)))
        if (const auto reach =
                std::ranges::find_if(reaches, [&](const Reach& own) { return isEndOf(own, face); });
            reach != reaches.end()) {
            extensions.push_back(standingOn(face, reach->way * strip, 0));
            const double volume = massOf(body).volume + massOf(extensions.back()).volume;
            body = combined(Combination::Unite, body, extensions.back());
            expectVolume(body, volume); // else it reaches into another part, which would be cut off
        }
    const SharedShape longer = shapeOf(body).shape;
    const EdgeCuts now = longer ? onOther(*longer, solid, cuts) : EdgeCuts();
    // Each edge must be found again on the longer body, else a part of the cut would be left out
    // in silence.
    if (now.edges.size() != cuts.edges.size())
        throw Refusal(Zorv::eNoRoomForRounding);
    body = cutEdges(*longer, now);
    double expected = massOf(body).volume;
    for (const TopoDS_Shape& each : extensions) {
        // The whole volume of the piece is expected to come off. If the cut took some of it, less
        // comes off than that and the check below refuses.
        expected -= massOf(each).volume;
        body = combined(Combination::Subtract, body, each);
    }
    expectVolume(body, expected); // else the rounding reaches into what was cut off
    return body;
}

// Each half of the solid ends there.
template <class CutHalf>
TopoDS_Shape cutInHalves(const Shape& solid, const EdgeCuts& cuts, const gp_Pnt& end, const gp_Vec& across,
                         const CutHalf& cutHalf)
{
    const ZrGePoint3d place(end.X(), end.Y(), end.Z());
    const ZrGeVector3d way(across.X(), across.Y(), across.Z());
    std::vector<TopoDS_Shape> halves;
    // The length of chosen edges that no half has taken yet. With edges of 10 and 20, one in each
    // half, it goes from 30 to 20 and then to 0.
    double left = lengthOf(solid, cuts);
    // The same plane with its normal turned round gives the other half.
    for (const ZrGeVector3d& normal : {way, -way}) {
        const SharedShape half = cutOff(bodyOf(solid), ZrGePlane(place, normal)).shape;
        const EdgeCuts own = half ? onOther(*half, solid, cuts) : EdgeCuts();
        if (!half)
            throw Refusal(Zorv::eNoRoomForRounding);
        left -= lengthOf(*half, own);
        // A half without chosen edges goes back as it is.
        halves.push_back(own.edges.empty() ? bodyOf(*half) : cutHalf(*half, own));
    }
    if (std::abs(left) > tolerance) // one crosses the border between them
        throw Refusal(Zorv::eNoRoomForRounding);
    const TopoDS_Shape whole = combined(Combination::Unite, halves[0], halves[1]);
    // The halves only touch, so together they must weigh as much as both: else something was lost
    // when they were joined.
    expectVolume(whole, massOf(halves[0]).volume + massOf(halves[1]).volume);
    return whole;
}

// Those from one border first: then the others end where these do.
TopoDS_Shape cutOneByOne(const Shape& solid, const EdgeCuts& cuts, const Reach& reach)
{
    EdgeCuts first = cuts, then = cuts;
    first.edges.clear();
    then.edges.clear();
    for (const EdgeRadius& each : cuts.edges) {
        // Seen from where the two cuts meet, edges that lie before it go first. On a side from 0
        // to 10 with the end at 5 and the way upwards, the edge at 0 has 5 to go and is first; the
        // edge at 10 has -5 and comes later.
        const gp_Pnt place = pointOf(solid.edgeCurve(each.edge)->startPoint());
        (gp_Vec(place, reach.end).Dot(reach.way) > 0 ? first : then).edges.push_back(each);
    }
    const SharedShape begun = shapeOf(cutEdges(solid, first)).shape;
    const EdgeCuts left = begun ? onOther(*begun, solid, then) : EdgeCuts();
    // The first cut must not use up an edge that is still to be cut.
    if (left.edges.empty() || left.edges.size() != then.edges.size())
        throw Refusal(Zorv::eNoRoomForRounding);
    // The new solid is looked at from the start, as the side is narrower now and other reaches may
    // end at a border.
    return cutOverWholeSides(*begun, left);
}

// The direction in which the edge leaves the solid at that end, from a point a thousandth within.
// For share 0 it leads from 0.001 to 0, for share 1 from 0.999 to 1.
gp_Vec outOf(const FaceBorder& edge, double share)
{
    constexpr double within = 1e-3;
    const double next = share > 0.5 ? 1 - within : within;
    return gp_Vec(edge.at(next).point, edge.at(share).point).Normalized();
}

// How far from the edge's end the side begins beyond it, as the face that ends the edge is no larger. 0: it
// ends there, too, or something stands there.
double roomBeside(const EdgeEnd& end, bool isHollow, const TopoDS_Face& side,
                  const TopTools_IndexedDataMapOfShapeListOfShape& facesOfEdge)
{
    const auto isEnd = [&](const TopoDS_Vertex& corner) {
        return BRep_Tool::Pnt(corner).Distance(end.place) < tolerance;
    };
    for (TopExp_Explorer edges(side, TopAbs_EDGE); edges.More(); edges.Next()) {
        const TopoDS_Edge edge = TopoDS::Edge(edges.Current());
        const TopoDS_Vertex first = TopExp::FirstVertex(edge), last = TopExp::LastVertex(edge);
        // Just one end of the edge may lie at the place: edges elsewhere have none there, and a
        // closed one has both.
        if (first.IsNull() || last.IsNull() || isEnd(first) == isEnd(last))
            continue;
        const gp_Pnt corner = BRep_Tool::Pnt(isEnd(first) ? last : first);
        const double length = corner.Distance(end.place);
        const auto endsIt = [&](const TopoDS_Shape& face) {
            // At an outer edge the face that ends it looks on along the edge, at a hollow one back
            // against it.
            const gp_Vec out = isHollow ? -end.beyond : end.beyond;
            return isFlat(face) && middleOfFace(TopoDS::Face(face)).normal.Angle(out) < tolerance;
        };
        const TopTools_ListOfShape& faces = facesOfEdge.FindFromKey(edge);
        // A hundredth of the length beyond the far corner must still be on the side: for 5 that is
        // 0.05. If it is, the side goes on there, past the face that ends the edge.
        if (std::any_of(faces.begin(), faces.end(), endsIt) &&
            distanceBetween(corner.Translated(end.beyond * (length / 100)), side) < tolerance)
            return length;
    }
    return 0;
}
} // namespace

TopoDS_Shape cutOverWholeSides(const Shape& solid, const EdgeCuts& cuts)
{
    const std::vector<Reach> reaches = reachesOf(solid, cuts);
    const std::vector<TopoDS_Face> faces = facesOf(bodyOf(solid));
    const auto goesOn = [&](const Reach& reach) {
        return std::ranges::none_of(faces, [&](const TopoDS_Face& face) { return isEndOf(reach, face); });
    };
    if (reaches.empty())
        throw Refusal(Zorv::eNoRoomForRounding);
    // Cuts that meet come first: parting the solid or building on it would not settle which of
    // them ends at the other.
    if (const auto met = std::ranges::find(reaches, true, &Reach::meetsOther); met != reaches.end())
        return cutOneByOne(solid, cuts, *met);
    // Another rounding begins there, or something else that the side stands on.
    const auto endAt = [&](const Reach& reach) {
        return cutInHalves(solid, cuts, reach.end, reach.way, cutLonger);
    };
    // With no face to build on at that place, the solid is parted there, so that each half has a
    // flat end that can be made longer.
    const auto border = std::ranges::find_if(reaches, goesOn);
    if (border != reaches.end())
        return endAt(*border);
    // A longer solid is tried as a whole first. If that is refused, the halves at the first reach
    // are the other way to get there.
    const TopoDS_Shape made = guarded([&] { return cutLonger(solid, cuts); }, TopoDS_Shape());
    return made.IsNull() ? endAt(reaches.front()) : made;
}

// Finds the first end of a chosen edge at which the end face is narrower than the cut, while the
// side goes on beyond it. None means that the edges can be cut as they are.
std::optional<EdgeEnd> endAtOther(const Shape& solid, const EdgeCuts& cuts)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(bodyOf(solid), TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    for (const auto& [number, radius] : cuts.edges) {
        const TopoDS_Edge edge = edgeAt(solid, number);
        const TopTools_ListOfShape& sides = facesOfEdge.FindFromKey(edge);
        if (sides.Extent() != 2 || !std::all_of(sides.begin(), sides.end(), isFlat))
            continue;
        const TopoDS_Face one = TopoDS::Face(sides.First()), other = TopoDS::Face(sides.Last());
        const FaceBorder border(edge, one);
        const gp_Vec outOfOther = FaceBorder(edge, other).at(0.5).outwards;
        const double angle = border.at(0.5).outwards.Angle(outOfOther);
        // At the outer edge of a box the way out of one side goes along the other's normal. In an
        // inner corner it goes against it.
        const bool isHollow = middleOfFace(one).normal.Dot(outOfOther) < 0;
        for (const double share : {0., 1.}) {
            const EdgeEnd end{border.at(share).point, outOf(border, share)};
            const double onOne = roomBeside(end, isHollow, one, facesOfEdge),
                         onOther = roomBeside(end, isHollow, other, facesOfEdge);
            const auto isTooLittle = [&](double room, const TopoDS_Face& side) {
                // No room at all means that the side ends there, too, which is no obstacle. With
                // room for 3 and a rounding of 5 at a right angle, the cut would be wider than the
                // face at which it ends.
                return room > 0 && room < lengthOn(side, angle, radius, solid, cuts) + tolerance;
            };
            // What fills a corner ends at a lower neighbour by itself.
            if ((!isHollow || (onOne > 0 && onOther > 0)) &&
                (isTooLittle(onOne, one) || isTooLittle(onOther, other)))
                return end;
        }
    }
    return {};
}

// Parts the solid square to the edge where it ends, so that the cut stops at that plane. A half
// may have another such end, and is then parted again; without one its edges are cut directly.
TopoDS_Shape cutUpTo(const EdgeEnd& end, const Shape& solid, const EdgeCuts& cuts)
{
    return cutInHalves(solid, cuts, end.place, end.beyond, [](const Shape& half, const EdgeCuts& own) {
        const std::optional<EdgeEnd> next = endAtOther(half, own);
        return next ? cutUpTo(*next, half, own) : cutEdges(half, own);
    });
}
} // namespace zr::kernel
