/*
 * Rounds or bevels lines round a flat face where the blend runs past a border or an end.
 * ringPastBorder picks these lines, and the other edges go to roundUsually first. For a picked
 * line fillAlong builds the solid between the sharp corner and the blend, withoutGaps trims it
 * where needed, and batchesOf gathers those that lie apart. piecesAtEdges keeps what touches the
 * edges; this is added to the body at hollow corners and cut off elsewhere.
 */
#include "kernel/edits/ring_roundings.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Common.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools.hxx>
#include <gp_Circ.hxx>
#include <gp_Pln.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>

#include "geometry/matrices.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/primitives.h"
#include "kernel/edits/chosen_lines.h"
#include "kernel/edits/rim_fills.h"
#include "kernel/edits/weighed_body.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

using Line = ChosenLines::Line;

// A line round a flat face, or round something in it. Where it isn't closed it runs from side to side.
struct Ring {
    // Points into the ChosenLines it came from, which must outlive the ring.
    const Line* line = nullptr;
    std::vector<FlatRim> edges;
    std::vector<RimEnds> ends; // of each
    // Where this is set, fillAlong sweeps it and leaves ends unread.
    std::optional<RimSpan> pastFlats;
    bool hasGaps = false; // beside the flat face
    CornerBlend blend;

    const FlatRim& first() const { return edges.front(); }
};

bool isRound(const TopoDS_Edge& edge)
{
    return BRepAdaptor_Curve(edge).GetType() == GeomAbs_Circle;
}

// With these pairs the angle between the faces is the same all along the edge, so a single profile
// can be swept. A circle beside a sphere, for one, is turned down.
bool isPlain(const FlatRim& rim)
{
    const GeomAbs_CurveType curve = BRepAdaptor_Curve(rim.edge).GetType();
    const GeomAbs_SurfaceType side = BRepAdaptor_Surface(rim.side).GetType();
    return curve == GeomAbs_Line
               ? side == GeomAbs_Plane
               : curve == GeomAbs_Circle && (side == GeomAbs_Cylinder || side == GeomAbs_Cone);
}

// The first one that bounds all of the edges.
std::vector<FlatRim> rimsAlong(const Line& line, const ChosenLines& lines)
{
    // Tries the faces at the first edge in turn. An edge that the face doesn't bound, or that
    // hasn't exactly two faces, breaks the loop, and the list is then too short to pass.
    for (const TopoDS_Shape& flat : lines.facesAt(line.edges.front())) {
        std::vector<FlatRim> rims;
        for (const TopoDS_Edge& edge : line.edges) {
            const TopTools_ListOfShape& faces = lines.facesAt(edge);
            if (!isFlat(flat) || faces.Extent() != 2 || !faces.Contains(flat))
                break;
            const TopoDS_Shape& side = faces.First().IsSame(flat) ? faces.Last() : faces.First();
            rims.emplace_back(edge, TopoDS::Face(flat), TopoDS::Face(side), line.radius);
        }
        if (rims.size() == line.edges.size())
            return rims;
    }
    return {};
}

CornerBlend blendOf(const std::vector<FlatRim>& rims, double radius, const BevelSize* bevel)
{
    if (!bevel)
        return rims.front().start.rounding(radius);
    // inOne counts in the flat face and inOther in the side, but the bevel's sizes go by its own
    // face. With inFace 2 and beside 5, a bevel given on the side yields 5 in the flat face and 2
    // in the side.
    return rims.front().flat.IsSame(bevel->face) ? CornerBlend{bevel->inFace, bevel->beside}
                                                 : CornerBlend{bevel->beside, bevel->inFace};
}

bool staysOffAxis(const FlatRim& rim, const CornerBlend& blend)
{
    if (!isRound(rim.edge))
        return true;
    const gp_Circ circle = BRepAdaptor_Curve(rim.edge).Circle();
    const gp_Vec out = gp_Vec(circle.Location(), rim.start.place).Normalized();
    // A profile that reaches the axis would run into itself when turned. At radius 3 a blend of 2
    // straight towards the axis leaves 1 and passes; one of 4 gives -1 and fails.
    return circle.Radius() + std::min(blend.inOne * rim.start.intoOne.Dot(out),
                                      blend.inOther * rim.start.intoOther.Dot(out)) >
           tolerance;
}

// Holes and bosses in a side are no end of it.
bool isWithin(const TopoDS_Edge& border, const TopoDS_Face& side)
{
    // Only the outer wire is searched, so a border on an inner one gives true.
    const TopoDS_Wire outline = BRepTools::OuterWire(side);
    for (TopExp_Explorer each(outline, TopAbs_EDGE); each.More(); each.Next())
        if (each.Current().IsSame(border))
            return false;
    return true;
}

bool meetsOther(const TopoDS_Vertex& end, const Line& line, const ChosenLines& lines)
{
    return std::ranges::any_of(lines.all(), [&](const Line& other) {
        return &other != &line &&
               std::ranges::any_of(other.ends, [&](const TopoDS_Vertex& each) { return each.IsSame(end); });
    });
}

bool isAt(const TopoDS_Vertex& end, const TopoDS_Edge& edge)
{
    return TopExp::FirstVertex(edge).IsSame(end) || TopExp::LastVertex(edge).IsSame(end);
}

// None: the part doesn't end in a plane across the rim.
std::optional<gp_Pln> planeAtEnd(const TopoDS_Vertex& end, const FlatRim& rim, const Line& line,
                                 const ChosenLines& lines)
{
    constexpr double steepest = 0.1; // between the directions
    const BRepAdaptor_Curve curve(rim.edge);
    gp_Pnt place;
    gp_Vec along;
    curve.D1(BRep_Tool::Parameter(end, rim.edge), place, along);
    for (TopExp_Explorer each(rim.flat, TopAbs_EDGE); each.More(); each.Next()) {
        const TopoDS_Edge& border = TopoDS::Edge(each.Current());
        if (isAt(end, border) && lines.lineOf(border) != &line)
            for (const TopoDS_Shape& face : lines.facesAt(border))
                if (!face.IsSame(rim.flat)) {
                    if (!isFlat(face))
                        return {};
                    const gp_Pln plane = BRepAdaptor_Surface(TopoDS::Face(face)).Plane();
                    // The dot product is the sine of the angle between edge and plane, so 0.1 asks
                    // for nearly 6 degrees. At 45 degrees it is 0.71 and the plane counts; at 3
                    // degrees it is 0.05 and doesn't.
                    const bool isAcross =
                        std::fabs(gp_Vec(plane.Axis().Direction()).Dot(along.Normalized())) > steepest;
                    return isAcross ? std::optional(gp_Pln(place, plane.Axis().Direction())) : std::nullopt;
                }
    }
    return {};
}

// False: one is none.
bool findEnds(Ring& ring, const ChosenLines& lines)
{
    for (const TopoDS_Vertex& end : ring.line->ends)
        for (std::size_t i = 0; i < ring.edges.size(); ++i) {
            const FlatRim& rim = ring.edges[i];
            if (!isAt(end, rim.edge))
                continue;
            // TopExp ignores the edge's own orientation here, so this is the end with the smaller
            // parameter, the same as first() in RimCourse.
            const bool isFirst = TopExp::FirstVertex(rim.edge).IsSame(end);
            // An end that goes on over the flat face is lengthened by an angle and gets no plane.
            // Any other needs a plane, or the whole ring is given up.
            if (const auto angle = angleOverFlat(rim, end, lines, ring.blend)) {
                (isFirst ? ring.ends[i].beforeFirst : ring.ends[i].behindLast) = *angle;
                continue;
            }
            std::optional<gp_Pln>& plane = isFirst ? ring.ends[i].first : ring.ends[i].last;
            plane = planeAtEnd(end, rim, *ring.line, lines);
            if (!plane)
                return false;
        }
    return true;
}

// True where the border lies at the full reach or further, not inside it. With a reach of 2, a
// border at 2 counts and one at 1.5 doesn't, so a rounding past the latter alone is no reason for
// a ring.
bool endsAt(const TopoDS_Edge& border, const FlatRim& rim)
{
    return BRepExtrema_DistShapeShape(rim.edge, border).Value() > rim.reach - tolerance;
}

// Such as a post that stands on the rim.
bool hasGapAt(const TopoDS_Wire& outline, const FlatRim& rim, const ChosenLines& lines)
{
    for (TopExp_Explorer each(outline, TopAbs_EDGE); each.More(); each.Next())
        if (rim.beyond(TopoDS::Edge(each.Current()), rim.flat, lines) == FlatRim::Border::Gap)
            return true;
    return false;
}

// None: it has room, or the kernel knows better: it leads roundings, but no bevels, along the edge of a gap
// that they reach past.
std::optional<Ring> ringPastBorder(const Line& line, const ChosenLines& lines, const BevelSize* bevel)
{
    using Border = FlatRim::Border;
    // An empty result leaves the line to the usual rounding, so each doubt below ends in one.
    Ring ring;
    ring.line = &line;
    ring.edges = rimsAlong(line, lines);
    ring.ends.resize(ring.edges.size());
    if (ring.edges.empty())
        return {};
    ring.blend = blendOf(ring.edges, line.radius, bevel);
    ring.pastFlats = spanPastFlats(ring.edges, lines, ring.blend);
    // Without a span past flats, an open line of nothing but straight edges isn't taken; one round
    // edge is enough.
    const bool canEnd = std::ranges::all_of(ring.edges, isPlain) &&
                        (line.ends.empty() || std::ranges::any_of(line.edges, isRound));
    if (!ring.pastFlats && !canEnd)
        return {};
    bool isPast = false;
    for (const FlatRim& rim : ring.edges)
        for (const TopoDS_Face& face : {rim.flat, rim.side})
            for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next()) {
                const TopoDS_Edge& border = TopoDS::Edge(each.Current());
                if (ring.pastFlats && face.IsSame(rim.side) && isBelowFlat(border, ring.edges, ring.blend))
                    continue;
                const Border met =
                    lines.lineOf(border) == &line ? Border::OutOfReach : rim.borderAt(border, face, lines);
                // In the side face only a stop on an inner outline is borne; a gap or the outer
                // outline ends the attempt. The flat face may have stops and gaps alike.
                if (met == Border::Unknown || (met != Border::OutOfReach && face.IsSame(rim.side) &&
                                               (met == Border::Gap || !isWithin(border, face))))
                    return {};
                isPast =
                    isPast || met == Border::Stop || (met == Border::Gap && (bevel || endsAt(border, rim)));
                ring.hasGaps = ring.hasGaps || met == Border::Gap;
            }
    for (const TopoDS_Vertex& end : line.ends)
        for (const FlatRim& rim : ring.edges)
            isPast = isPast || (isAt(end, rim.edge) && angleOverFlat(rim, end, lines, ring.blend));
    const auto hasRoom = [&](const FlatRim& rim) { return staysOffAxis(rim, ring.blend); };
    const auto meets = [&](const TopoDS_Vertex& end) { return meetsOther(end, line, lines); };
    if (!std::ranges::all_of(ring.edges, hasRoom) || std::ranges::any_of(line.ends, meets))
        return {};
    // findEnds comes last because it writes into ring.ends, and only a ring that runs past
    // something needs it. With pastFlats set the ends stay empty.
    if (!ring.pastFlats && !(isPast && findEnds(ring, lines)))
        return {};
    ring.hasGaps = ring.hasGaps || hasGapAt(BRepTools::OuterWire(ring.first().flat), ring.first(), lines);
    return ring;
}

// Of what lies between a foot and its rounding: where that has no ground.
std::vector<TopoDS_Shape> openGround(const TopoDS_Shape& fill, const FlatRim& rim, const TopoDS_Shape& body)
{
    std::vector<TopoDS_Shape> gaps;
    for (const TopoDS_Face& face : facesOf(fill)) {
        const SkinPoint middle = middleOfFace(face);
        if (!isFlat(face) || !middle.normal.IsOpposite(rim.up, tolerance) ||
            std::fabs(gp_Vec(rim.start.place, middle.point).Dot(rim.up)) > tolerance)
            continue;
        // Lowered a little, by 0.002 at a reach of 2, the face lies inside the body where there is
        // ground. What the cut leaves over has none.
        const gp_Vec below = rim.up * (rim.reach * -1e-3);
        const TopoDS_Shape ground = moved(face, ZrGeMatrix3d::translation({below.X(), below.Y(), below.Z()}));
        gaps.push_back(BRepAlgoAPI_Cut(ground, body).Shape());
    }
    return gaps;
}

// What stands on a rim, or beside it on a side that leans.
TopoDS_Shape standingOn(const FlatRim& rim, const TopoDS_Shape& fill, const TopoDS_Shape& body)
{
    // A slice of the body just above the flat face shows what stands there. It goes a whole
    // diagonal of the fill's box to each side, to cover the fill from the rim's start.
    const gp_Pnt above = rim.start.place.Translated(rim.up * (rim.reach * 1e-3));
    const double far = std::sqrt(roomAround(fill).SquareExtent());
    return BRepAlgoAPI_Common(
               BRepBuilderAPI_MakeFace(gp_Pln(above, gp_Dir(rim.up)), -far, far, -far, far).Face(), body)
        .Shape();
}

TopoDS_Shape withoutGaps(TopoDS_Shape fill, const Ring& ring, const TopoDS_Shape& body)
{
    const FlatRim& rim = ring.first();
    // The prisms rise from just below the ground at a foot and drop from just above the rim
    // elsewhere, as the fill lies on that side. At a reach of 3 they are 6 long.
    const gp_Vec through = rim.up * (rim.isHollow ? 2 : -2) * rim.reach;
    const std::vector<TopoDS_Shape> gaps =
        rim.isHollow ? openGround(fill, rim, body) : std::vector{standingOn(rim, fill, body)};
    for (const TopoDS_Shape& gap : gaps)
        for (TopExp_Explorer each(gap, TopAbs_FACE); each.More(); each.Next())
            fill =
                combined(Combination::Subtract, fill, BRepPrimAPI_MakePrism(each.Current(), through).Shape());
    return fill;
}

TopoDS_Shape fillAlong(const Ring& ring)
{
    // The span covers the whole ring, so its first rim stands for all the edges.
    if (ring.pastFlats)
        return isRound(ring.first().edge) ? fillAlong(ring.first(), *ring.pastFlats, ring.blend)
                                          : fillAtOval(ring.first(), *ring.pastFlats, ring.blend);
    TopoDS_Shape fill;
    for (std::size_t i = 0; i < ring.edges.size(); ++i) {
        const TopoDS_Shape own = fillAlong(ring.edges[i], ring.ends[i], ring.blend);
        fill = fill.IsNull() ? own : combined(Combination::Unite, fill, own);
    }
    return fill;
}

TopoDS_Shape fillOf(const Ring& ring, const TopoDS_Shape& body)
{
    const TopoDS_Shape fill = fillAlong(ring);
    return ring.hasGaps ? withoutGaps(fill, ring, body) : fill;
}

// What lies apart is filled, or cut off, at once: large plates have many bores.
struct Batch {
    bool isHollow;
    std::vector<Bnd_Box> rooms;
    std::vector<TopoDS_Shape> fills;
    std::vector<TopoDS_Edge> edges;

    bool hasRoomFor(const Bnd_Box& room) const
    {
        return std::ranges::all_of(rooms, [&](const Bnd_Box& each) { return each.IsOut(room); });
    }
};

std::vector<Batch> batchesOf(const std::vector<Ring>& rings, const TopoDS_Shape& body)
{
    std::vector<Batch> batches;
    for (const Ring& ring : rings) {
        const TopoDS_Shape fill = fillOf(ring, body);
        const Bnd_Box room = roomAround(fill);
        const bool isHollow = ring.first().isHollow;
        // Takes the first batch that fits, or opens another. Where A and B overlap and C lies
        // apart, A opens one batch, B a second, and C joins A. Hollow corners never share a batch
        // with others, since their fills are added and not cut off.
        auto batch = std::ranges::find_if(
            batches, [&](const Batch& each) { return each.isHollow == isHollow && each.hasRoomFor(room); });
        if (batch == batches.end())
            batch = batches.insert(batch, Batch{isHollow, {}, {}, {}});
        batch->rooms.push_back(room);
        batch->fills.push_back(fill);
        batch->edges.insert(batch->edges.end(), ring.line->edges.begin(), ring.line->edges.end());
    }
    return batches;
}

// Beyond a thin wall, or a slot, it isn't meant.
TopoDS_Shape piecesAtEdges(const Batch& batch, const TopoDS_Shape& body)
{
    // At a hollow corner only what the body hasn't got yet is of use, elsewhere only what it has.
    const Combination within = batch.isHollow ? Combination::Subtract : Combination::Intersect;
    std::vector<TopoDS_Shape> pieces;
    for (TopExp_Explorer piece(combined(within, asOne(batch.fills), body), TopAbs_SOLID); piece.More();
         piece.Next()) {
        const Bnd_Box room = roomAround(piece.Current());
        // The boxes are compared first because the exact distance takes longer to find. A piece
        // that touches none of the batch's edges is dropped.
        if (std::ranges::any_of(batch.edges, [&](const TopoDS_Edge& edge) {
                return !room.IsOut(roomAround(edge)) &&
                       BRepExtrema_DistShapeShape(piece.Current(), edge).Value() < tolerance;
            }))
            pieces.push_back(piece.Current());
    }
    if (pieces.empty())
        throw Refusal(Zorv::eNoRoomForRounding);
    return asOne(pieces);
}
} // namespace

TopoDS_Shape roundRingsPastBorders(const Shape& solid, const std::vector<EdgeRadius>& edges,
                                   const RoundEdges& roundUsually, const BevelSize* bevel)
{
    const auto lines = guarded([&] { return std::make_shared<const ChosenLines>(solid, edges); }, nullptr);
    std::vector<Ring> rings;
    if (lines)
        for (const Line& line : lines->all())
            if (const auto ring = guarded([&] { return ringPastBorder(line, *lines, bevel); }, {}))
                rings.push_back(*ring);
    // A null shape tells the caller that nothing was done here, not even the usual rounding.
    if (rings.empty())
        return {};
    std::vector<EdgeRadius> others = edges;
    // Edges are matched by the address of their line, so each edge on a ring's line is kept from
    // roundUsually and isn't blended twice.
    std::erase_if(others, [&](const EdgeRadius& each) {
        return std::ranges::find(rings, lines->lineOf(edgeAt(solid, each.edge)), &Ring::line) != rings.end();
    });
    // The rings hold edges of the sharp solid, so fills and pieces are worked out on it, while the
    // changes go into the body that already has the other roundings.
    const TopoDS_Shape sharp = bodyOf(solid);
    WeighedBody body(others.empty() ? sharp : roundUsually(others));
    for (const Batch& batch : batchesOf(rings, sharp))
        batch.isHollow ? body.fill(piecesAtEdges(batch, sharp)) : body.cut(piecesAtEdges(batch, sharp));
    return body.result();
}
} // namespace zr::kernel
