/*
 * Rounds, bevels and extrudes parts of a solid, merges faces and edges that needn't be apart, and
 * splits a body into its solids. Callers name edges and faces by their numbers in a Shape, and
 * these are first turned into edges and faces of its body. Roundings and bevels share one path:
 * blendedInTurn tries all edges together, then in groups, and blended builds each try, checks the
 * new faces and merges what old seams have parted. Bevels round a whole flat face can also be made
 * by cutting a layer off and putting a leaning one back. Failures leave as exceptions or as the
 * status of a ShapeResult.
 */
#include "kernel/edits.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepFilletAPI_MakeChamfer.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepGProp.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <gp_Cone.hxx>
#include <gp_Pln.hxx>
#include <GProp_GProps.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_ListOfShape.hxx>

#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "kernel/booleans.h"
#include "kernel/checks.h"
#include "kernel/face_border.h"
#include "kernel/guarded.h"
#include "kernel/leaning_bodies.h"
#include "kernel/points.h"
#include "kernel/primitives.h"
#include "kernel/turned_seams.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

// Edges have no order of their own in a body: they are found by their middles.
class Edges
{
public:
    // Keeps a reference to the Shape, which must outlive this object. The map is filled once, so
    // that finding several edges doesn't walk the body each time.
    explicit Edges(const Shape& solid) : m_solid(solid)
    {
        TopExp::MapShapes(bodyOf(solid), TopAbs_EDGE, m_edges);
    }

    // The curve of the numbered edge gives a point halfway along its parameters, and the edge of
    // the body whose own halfway point is nearest is taken. Ends wouldn't do, since several edges
    // share them. Null if the body has no edge with a length.
    TopoDS_Edge at(int number) const
    {
        const std::unique_ptr<ZrGeCurve3d> curve = m_solid.edgeCurve(number);
        if (!curve)
            throw Standard_DomainError("an edge without a curve");
        const ZrGeInterval range = curve->interval();
        const ZrGePoint3d middle = curve->evalPoint((range.lowerBound() + range.upperBound()) / 2);
        const gp_Pnt wanted = pointOf(middle);
        TopoDS_Edge nearest;
        double least = RealLast();
        for (int i = 1; i <= m_edges.Extent(); ++i) {
            const TopoDS_Edge& edge = TopoDS::Edge(m_edges(i));
            // A degenerated edge, as at the tip of a cone, has no curve in space to take a middle
            // from.
            if (BRep_Tool::Degenerated(edge))
                continue;
            const BRepAdaptor_Curve form(edge);
            // Squared distances order just as plain ones do, without a root for each edge.
            const double distance =
                form.Value((form.FirstParameter() + form.LastParameter()) / 2).SquareDistance(wanted);
            if (distance < least) {
                least = distance;
                nearest = edge;
            }
        }
        return nearest;
    }

private:
    const Shape& m_solid;
    TopTools_IndexedMapOfShape m_edges;
};

std::vector<TopoDS_Face> facesAt(const Shape& solid, const std::vector<int>& numbers)
{
    // Numbers count from 0 in the order of facesOf. One out of range throws instead of reading
    // past the end.
    const std::vector<TopoDS_Face> all = facesOf(bodyOf(solid));
    std::vector<TopoDS_Face> wanted;
    for (const int number : numbers)
        wanted.push_back(all.at(static_cast<std::size_t>(number)));
    return wanted;
}

template <class Maker> TopoDS_Shape built(Maker& maker)
{
    // Makers don't all throw when they fail, so IsDone is asked before the shape is fetched.
    // Callers can then count on a result or an exception.
    maker.Build();
    if (!maker.IsDone())
        throw Standard_DomainError("no result");
    return maker.Shape();
}

// BRepGProp_Face heeds the orientation of the face, so the normal points out of the solid even
// where the surface's own points in. It is taken at the middle of the parameter bounds, which may
// lie in a hole of the face; on a plane that makes no difference.
gp_Dir outwards(const TopoDS_Face& face)
{
    double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
    BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
    gp_Pnt point;
    gp_Vec normal;
    BRepGProp_Face(face).Normal((uLow + uHigh) / 2, (vLow + vHigh) / 2, point, normal);
    return gp_Dir(normal);
}

ShapeResult combinedWith(const TopoDS_Shape& solid, const TopoDS_Shape& body, bool adds)
{
    return combine(adds ? Combination::Unite : Combination::Subtract, solid, body);
}
} // namespace

TopoDS_Edge edgeAt(const Shape& shape, int number)
{
    return Edges(shape).at(number);
}

// Beyond the tip of a cone its other half would follow.
static bool passesTip(const TopoDS_Face& face)
{
    const BRepAdaptor_Surface surface(face);
    if (surface.GetType() != GeomAbs_Cone)
        return false;
    const gp_Cone cone = surface.Cone();
    // At v the cone's radius is the reference radius plus v times the sine. With radius 5, a half
    // angle of -30 degrees and v from 0 to 12 the radii are 5 and -1: the signs differ, so the tip
    // lies between. Up to v = 10 the last is 0, which just ends at the tip and is allowed.
    const double slope = std::sin(cone.SemiAngle());
    const double first = cone.RefRadius() + surface.FirstVParameter() * slope,
                 last = cone.RefRadius() + surface.LastVParameter() * slope;
    return std::min(first, last) < -tolerance && std::max(first, last) > tolerance;
}

TopoDS_Shape standingOn(const TopoDS_Face& face, const gp_Vec& way, double taper)
{
    // Drafting below turns sides about a plane, which a bent face doesn't have.
    if (taper != 0 && isBent(face))
        return leaningAlongCurves(face, way, taper);
    // With true the prism gets a copy of the face, so that it shares no parts with the solid it
    // came from.
    BRepPrimAPI_MakePrism prism(face, way, true);
    const TopoDS_Shape body = built(prism);
    if (taper == 0)
        return body;
    const BRepAdaptor_Surface surface(face);
    const gp_Dir direction(way);
    BRepOffsetAPI_DraftAngle sides(body);
    // Each edge of the outline has raised one side, and these alone are tilted; both ends stay as
    // they are. The plane of the face is the neutral one, so the outline there keeps its size and
    // the sides move further the higher they get.
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
        for (const TopoDS_Shape& side : prism.Generated(edge.Current()))
            sides.Add(TopoDS::Face(side), direction, taper, surface.Plane());
    const TopoDS_Shape leaning = built(sides);
    const std::vector<TopoDS_Face> faces = facesOf(leaning);
    // Too much taper for the height makes sides cross. Cones are looked at on their own, besides
    // the general check.
    if (!isSound(leaning) || std::any_of(faces.begin(), faces.end(), passesTip))
        throw Standard_DomainError("the sides meet below the top");
    return leaning;
}

Sight intoFace(const Shape& solid, int edge, int face)
{
    // Half along the edge, seen from this face. The border's direction leads out of the face, so
    // it is turned round to look into it.
    const FaceBorder border(edgeAt(solid, edge), facesOf(bodyOf(solid)).at(static_cast<std::size_t>(face)));
    const FaceBorder::Place middle = border.at(0.5);
    return {{middle.point.X(), middle.point.Y(), middle.point.Z()},
            {-middle.outwards.X(), -middle.outwards.Y(), -middle.outwards.Z()}};
}

// A face that went all round comes in two, parted by its seam, when a blend cuts it open along its length.
template <class Maker>
static TopoDS_Shape withoutOldSeams(Maker& maker, const TopoDS_Shape& before, const TopoDS_Shape& body)
{
    // An edge is a seam if it closes a face onto itself. These are gathered from the body before
    // the blend, as afterwards they may lie between two faces and no longer look like seams.
    TopTools_MapOfShape seams;
    for (const TopoDS_Face& face : facesOf(before))
        for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
            if (BRep_Tool::IsClosed(TopoDS::Edge(edge.Current()), face)) {
                // Kept as it was, too: Modified lists nothing for an edge that came through
                // unchanged.
                seams.Add(edge.Current());
                for (const TopoDS_Shape& piece : maker.Modified(edge.Current()))
                    seams.Add(piece);
            }
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    // Merges faces but not edges, and doesn't join splines.
    ShapeUpgrade_UnifySameDomain merging(body, false, true, false);
    bool parts = false;
    for (int i = 1; i <= facesOfEdge.Extent(); ++i) {
        const TopTools_ListOfShape& faces = facesOfEdge(i);
        // A seam that still closes one face has that face twice in its list, hence the comparison.
        // Two different faces mean that the blend has parted it.
        const bool isSeam = seams.Contains(facesOfEdge.FindKey(i)) && faces.Extent() == 2 &&
                            !faces.First().IsSame(faces.Last());
        parts |= isSeam;
        // Faces aren't merged across an edge that is kept. Without this, others that lie in one
        // surface would be joined as well, though the blend didn't part them.
        if (!isSeam)
            merging.KeepShape(facesOfEdge.FindKey(i));
    }
    if (!parts)
        return body;
    // The merging is just tidying: if it fails or leaves an unsound body, the blend is still good
    // without it.
    return guarded([&] { return merging.Build(), isSound(merging.Shape()) ? merging.Shape() : body; }, body);
}

// The kernel lets new faces run through others.
template <class Maker>
static TopoDS_Shape blended(Maker& maker, const std::vector<TopoDS_Edge>& edges, const TopoDS_Shape& before)
{
    const TopoDS_Shape body = built(maker);
    // Generated answers only after the build. The check comes before the seams are merged, since
    // that may replace the very faces listed here.
    std::vector<TopoDS_Face> blends;
    for (const TopoDS_Edge& edge : edges)
        for (const TopoDS_Shape& face : maker.Generated(edge))
            blends.push_back(TopoDS::Face(face));
    if (isPierced(body, blends))
        throw Refusal(Zorv::eBlendTooLarge);
    return withoutOldSeams(maker, before, body);
}

static gp_Pnt middleOf(const TopoDS_Edge& edge)
{
    const BRepAdaptor_Curve form(edge);
    return form.Value((form.FirstParameter() + form.LastParameter()) / 2);
}

static double distanceOf(const TopoDS_Shape& part, const gp_Pnt& point)
{
    return BRepExtrema_DistShapeShape(BRepBuilderAPI_MakeVertex(point).Vertex(), part).Value();
}

// Null when it has gone with another one, which it went on from smoothly.
static TopoDS_Edge edgeThrough(const TopoDS_Shape& body, const gp_Pnt& point)
{
    // The point is the middle of an edge in an earlier body. Blends nearby may have shortened that
    // edge, so its middle may have moved, but the old point still lies on what is left.
    TopTools_IndexedMapOfShape edges;
    TopExp::MapShapes(body, TopAbs_EDGE, edges);
    for (int i = 1; i <= edges.Extent(); ++i)
        if (const TopoDS_Edge& edge = TopoDS::Edge(edges(i));
            !BRep_Tool::Degenerated(edge) && distanceOf(edge, point) < tolerance)
            return edge;
    return {};
}

// Both border the face, and where they meet it fills more than half a turn.
static bool meetInInnerCorner(const TopoDS_Face& face, const TopoDS_Edge& one, const TopoDS_Edge& other)
{
    // Of the way along the second edge, and of its length: the sine of nearly 3 degrees. Edges
    // that go on almost straight don't count as a corner.
    constexpr double littleBent = 0.05, little = 0.01;
    const FaceBorder first(one, face), second(other, face);
    for (const double end : {0., 1.})
        for (const double start : {0., 1.}) {
            // Either end of one edge may touch either end of the other, so all four pairs are
            // tried.
            const FaceBorder::Place corner = first.at(end);
            if (corner.point.Distance(second.at(start).point) > tolerance)
                continue;
            // A small step along the second edge away from the corner: to 0.01 if it starts there,
            // to 0.99 if it ends there. If that leads out over the first edge, the corner is an
            // inner one. With the first edge's outside at (0, 1), a step towards (0, 1) is inner
            // and one towards (0, -1) is not.
            const gp_Vec way(corner.point, second.at(std::abs(start - little)).point);
            if (way.Dot(corner.outwards) > littleBent * way.Magnitude())
                return true;
        }
    return false;
}

static bool meetInInnerCorner(const TopoDS_Shape& body, const TopoDS_Edge& one, const TopoDS_Edge& other)
{
    // Asked first, as it is cheap and rules out most pairs before faces are searched.
    TopoDS_Vertex corner;
    if (!TopExp::CommonVertex(one, other, corner))
        return false;
    const std::vector<TopoDS_Face> faces = facesOf(body);
    return std::any_of(faces.begin(), faces.end(), [&](const TopoDS_Face& face) {
        TopTools_IndexedMapOfShape border;
        TopExp::MapShapes(face, TopAbs_EDGE, border);
        return border.Contains(one) && border.Contains(other) && meetInInnerCorner(face, one, other);
    });
}

using Places = std::vector<std::size_t>;

// Those that meet in an inner corner are in different groups.
static std::vector<Places> partedAtInnerCorners(const TopoDS_Shape& body,
                                                const std::vector<TopoDS_Edge>& edges)
{
    std::vector<Places> groups;
    // Each edge goes to the first group where it has no such corner with another. Of three in a
    // row, where 0 meets 1 and 1 meets 2, 0 and 2 share the first group and 1 gets the second.
    for (std::size_t i = 0; i < edges.size(); ++i) {
        const auto hasRoom = [&](const Places& group) {
            return std::none_of(group.begin(), group.end(), [&](std::size_t other) {
                return meetInInnerCorner(body, edges[i], edges[other]);
            });
        };
        const auto group = std::find_if(groups.begin(), groups.end(), hasRoom);
        (group == groups.end() ? groups.emplace_back() : *group).push_back(i);
    }
    return groups;
}

// Where round sides meet in an inner corner, as at the tip of a pointed arch, the kernel can't let two new
// faces end at each other. Made one after the other, the second ends at the first. The blend gets a body,
// edges of it, and the places that these have among all.
template <class Blend>
static TopoDS_Shape blendedInTurn(const TopoDS_Shape& body, const std::vector<TopoDS_Edge>& edges,
                                  const Blend& blend)
{
    // The places 0, 1, 2 and so on, so that the blend can look up its sizes in the same way for
    // all edges as for a group.
    Places all(edges.size());
    std::iota(all.begin(), all.end(), 0);
    // Tried first for all together. A failure isn't final yet, so it becomes a null shape here.
    const TopoDS_Shape atOnce = guarded([&] { return blend(body, edges, all); }, TopoDS_Shape());
    if (!atOnce.IsNull() && isSound(atOnce))
        return atOnce;
    const std::vector<Places> groups = partedAtInnerCorners(body, edges);
    if (groups.size() < 2)
        return blend(body, edges, all); // tells why it can't be
    // Each group works on the body that the last one left. The chosen edges may have been replaced
    // in it, so they are looked for again by their middles.
    TopoDS_Shape result = body;
    for (const Places& group : groups) {
        std::vector<TopoDS_Edge> left;
        Places places;
        for (const std::size_t i : group)
            if (const TopoDS_Edge edge = edgeThrough(result, middleOf(edges[i])); !edge.IsNull()) {
                // Both lists grow together: places tells which of the chosen edges each one left
                // comes from. An edge that is gone is missing from both.
                left.push_back(edge);
                places.push_back(i);
            }
        if (!left.empty())
            result = blend(result, left, places);
    }
    return result;
}

TopoDS_Shape roundEdges(const Shape& solid, const std::vector<EdgeRadius>& edges)
{
    const Edges all(solid);
    std::vector<TopoDS_Edge> chosen;
    for (const EdgeRadius& each : edges)
        chosen.push_back(all.at(each.edge));
    return blendedInTurn(
        bodyOf(solid), chosen,
        [&](const TopoDS_Shape& body, const std::vector<TopoDS_Edge>& some, const Places& places) {
            BRepFilletAPI_MakeFillet maker(body);
            // The radius is looked up by place, not by i: if the second group is just edge 1,
            // some[0] takes the radius of edges[1].
            for (std::size_t i = 0; i < some.size(); ++i)
                maker.Add(edges[places[i]].radius, some[i]);
            return blended(maker, some, body);
        });
}

// The one that goes on to that point.
static TopoDS_Face faceTowards(const TopoDS_Shape& body, const TopoDS_Edge& edge, const gp_Pnt& point)
{
    // The edge must be one of this body. Of the faces on its two sides, the one nearer to the
    // point is taken.
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    const TopTools_ListOfShape& faces = facesOfEdge.FindFromKey(edge);
    return TopoDS::Face(distanceOf(faces.First(), point) < distanceOf(faces.Last(), point) ? faces.First()
                                                                                           : faces.Last());
}

static bool borderAll(const std::vector<TopoDS_Edge>& edges, const TopoDS_Face& face)
{
    // Borders of holes count as well: a square face with a round hole of one edge has five, so
    // choosing the outer four isn't enough.
    TopTools_IndexedMapOfShape border;
    TopExp::MapShapes(face, TopAbs_EDGE, border);
    return border.Extent() == static_cast<int>(edges.size()) &&
           std::all_of(edges.begin(), edges.end(),
                       [&](const TopoDS_Edge& edge) { return border.Contains(edge); });
}

static double volumeOf(const TopoDS_Shape& body)
{
    constexpr double share = 1e-6; // as precisely as it counts
    // No density is given, so the mass is the volume.
    GProp_GProps properties;
    BRepGProp::VolumeProperties(body, properties, share);
    return properties.Mass();
}

static TopoDS_Shape combined(Combination way, const TopoDS_Shape& one, const TopoDS_Shape& other)
{
    // Passes a failure on as a Refusal with the same status, so that steps can follow each other
    // without checks between them.
    const ShapeResult result = combine(way, one, other);
    if (!result.shape)
        throw Refusal(result.status);
    return bodyOf(*result.shape);
}

// A flat face with upright sides below it: the layer beneath gives way to one whose sides lean.
static TopoDS_Shape bevelledAllRound(const TopoDS_Shape& solid, const TopoDS_Face& top, double inFace,
                                     double beside)
{
    // The layer is as high as the bevel reaches down the sides. Its lower end is the top face
    // moved down, from which it is raised up to the top again.
    const gp_Vec up = gp_Vec(outwards(top)) * beside;
    gp_Trsf down;
    down.SetTranslation(-up);
    const TopoDS_Face area = TopoDS::Face(BRepBuilderAPI_Transform(top, down, true).Shape());
    const TopoDS_Shape layer = BRepPrimAPI_MakePrism(area, up, true).Shape();
    const TopoDS_Shape rest = combined(Combination::Subtract, solid, layer);
    // The whole layer must have been solid. If the sides lean or the body is thinner, less is
    // taken away than it holds. For a top of 10 by 10 and a depth of 2 the layer is 200, and a
    // difference up to 0.02 passes.
    const double whole = volumeOf(layer), taken = volumeOf(solid) - volumeOf(rest);
    if (std::abs(taken - whole) > 1e-4 * whole)
        throw Refusal(Zorv::eBlendTooLarge);
    // The angle is measured from upright, so that over the height the sides come in by inFace: 2
    // in the face and 2 beside give 45 degrees, 1 and 2 about 26.6.
    const TopoDS_Shape leaning = leaningAlongCurves(area, up, std::atan2(inFace, beside), Leaning::Fitted);
    return combined(Combination::Unite, rest, leaning);
}

TopoDS_Shape bevelEdges(const Shape& solid, const std::vector<int>& edges, int face, double inFace,
                        double beside)
{
    const Edges all(solid);
    // The face in which inFace is measured; beside runs down the other face at each edge.
    const TopoDS_Face base = facesAt(solid, {face}).front();
    std::vector<TopoDS_Edge> chosen;
    for (const int edge : edges)
        chosen.push_back(all.at(edge));
    const auto bevelled = [&](const TopoDS_Shape& body, const std::vector<TopoDS_Edge>& some,
                              const Places& places) {
        BRepFilletAPI_MakeChamfer maker(body);
        for (std::size_t i = 0; i < some.size(); ++i) {
            // Taken from the first solid even in later turns, as the base face is known there. The
            // point lies inFace away from the edge, inside the base, and shows which face of the
            // changed body continues it.
            const FaceBorder::Place middle = FaceBorder(chosen[places[i]], base).at(0.5);
            const gp_Pnt within = middle.point.Translated(middle.outwards * -inFace);
            // The first distance counts in the face that is given. In the first solid that is the
            // base itself; later bodies may have another in its place.
            maker.Add(inFace, beside, some[i],
                      body.IsSame(bodyOf(solid)) ? base : faceTowards(body, some[i], within));
        }
        return blended(maker, some, body);
    };
    const bool hasOtherWay = BRepAdaptor_Surface(base).GetType() == GeomAbs_Plane && borderAll(chosen, base);
    // Nothing else could be tried, so here the failure goes to the caller.
    if (!hasOtherWay)
        return blendedInTurn(bodyOf(solid), chosen, bevelled);
    const TopoDS_Shape result =
        guarded([&] { return blendedInTurn(bodyOf(solid), chosen, bevelled); }, TopoDS_Shape());
    return !result.IsNull() && isSound(result) ? result
                                               : bevelledAllRound(bodyOf(solid), base, inFace, beside);
}

ShapeResult extrudeFaces(const Shape& solid, const std::vector<int>& faces, double height, double taper)
{
    TopoDS_Shape body = bodyOf(solid);
    // This status stays if none of the faces is flat.
    ShapeResult result{Zorv::eNothingThere, nullptr};
    // All faces come from the first solid, while the body grows or shrinks with each. The first
    // that fails ends the loop, and its status is returned.
    for (const TopoDS_Face& face : facesAt(solid, faces)) {
        if (BRepAdaptor_Surface(face).GetType() != GeomAbs_Plane)
            continue;
        // A negative height turns the way round into the solid, and what is raised there is taken
        // off instead of added.
        const gp_Vec way = gp_Vec(outwards(face)) * height;
        result = combinedWith(body, standingOn(face, way, taper), height > 0);
        if (result.status != Zorv::eOk)
            break;
        body = bodyOf(*result.shape);
    }
    return result;
}

TopoDS_Shape cleaned(const Shape& solid)
{
    // Unlike after a blend, edges are merged as well and none are kept.
    ShapeUpgrade_UnifySameDomain merging(TurnedSeams(bodyOf(solid)).body(), true, true, false);
    merging.Build();
    return merging.Shape();
}

std::vector<SharedShape> piecesOf(const Shape& solid)
{
    std::vector<SharedShape> pieces;
    // A piece that shapeOf can't make a shape of is left out. A body without solids gives an empty
    // list.
    for (TopExp_Explorer piece(bodyOf(solid), TopAbs_SOLID); piece.More(); piece.Next())
        if (const ShapeResult result = shapeOf(piece.Current()); result.shape)
            pieces.push_back(result.shape);
    return pieces;
}
} // namespace zr::kernel
