/*
 * Rounds and bevels edges, raises faces into prisms, merges needless seams and splits a body into
 * its solids, with the kernel's makers working on the body behind a numbered Shape. Numbers are
 * first turned into edges and faces of that body, since the makers know only these. What a maker
 * did is told to the journal, the result is checked, and failure is thrown or returned as a
 * status. Roundings and bevels share one path: lines of edges are added, built and judged, and a
 * bad result from one starting edge leads to a second try from the next.
 */
#include "kernel/edits/edits.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepFilletAPI_MakeChamfer.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepOffsetAPI_DraftAngle.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepTools_ReShape.hxx>
#include <ChFi3d.hxx>
#include <gp_Pln.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_ListOfShape.hxx>

#include "geometry/curves3d.h"
#include "geometry/matrices.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/leaning_bodies.h"
#include "kernel/bodies/primitives.h"
#include "kernel/edits/known_borders.h"
#include "kernel/edits/marked_fields.h"
#include "kernel/edits/roundings.h"
#include "kernel/forms/journal.h"
#include "kernel/forms/old_seams.h"
#include "kernel/forms/points.h"
#include "kernel/forms/same_numbers.h"
#include "kernel/forms/turned_seams.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/blends.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/face_border.h"
#include "modeler/shape/same_parts.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

// Edges have no order of their own in a body: they are found by their middles.
class Edges
{
public:
    // Each edge is kept with the point at the middle of its parameters. Degenerated ones are left
    // out, as they have no curve in space to take a point from.
    explicit Edges(const TopoDS_Shape& body)
    {
        TopTools_IndexedMapOfShape edges;
        TopExp::MapShapes(body, TopAbs_EDGE, edges);
        for (int i = 1; i <= edges.Extent(); ++i)
            if (const TopoDS_Edge& edge = TopoDS::Edge(edges(i)); !BRep_Tool::Degenerated(edge)) {
                const BRepAdaptor_Curve form(edge);
                m_all.emplace_back(edge, form.Value((form.FirstParameter() + form.LastParameter()) / 2));
            }
    }

    // Takes the edge whose middle lies nearest to that of the table's curve, however far off it
    // is. Both are middles in parameter, not in length, so the two curves have to be parametrized
    // alike. Without edges the result is null.
    TopoDS_Edge at(const Shape& solid, int number) const
    {
        const std::unique_ptr<ZrGeCurve3d> curve = solid.edgeCurve(number);
        if (!curve)
            throw Standard_DomainError("an edge without a curve");
        const ZrGeInterval range = curve->interval();
        const gp_Pnt wanted = pointOf(curve->evalPoint((range.lowerBound() + range.upperBound()) / 2));
        const auto nearest = std::ranges::min_element(
            m_all, {}, [&](const auto& each) { return each.second.SquareDistance(wanted); });
        return nearest == m_all.end() ? TopoDS_Edge() : nearest->first;
    }

private:
    std::vector<std::pair<TopoDS_Edge, gp_Pnt>> m_all;
};

std::vector<TopoDS_Face> facesAt(const Shape& solid, const std::vector<int>& numbers)
{
    const std::vector<TopoDS_Face> all = facesOf(bodyOf(solid));
    std::vector<TopoDS_Face> wanted;
    for (const int number : numbers)
        wanted.push_back(all.at(static_cast<std::size_t>(number)));
    return wanted;
}

template <class Maker> TopoDS_Shape built(Maker& maker)
{
    maker.Build();
    if (!maker.IsDone())
        throw Standard_DomainError("no result");
    return maker.Shape();
}

gp_Dir outwards(const TopoDS_Face& face)
{
    return gp_Dir(middleOfFace(face).normal);
}

ShapeResult combinedWith(const TopoDS_Shape& solid, const TopoDS_Shape& body, bool adds)
{
    return combine(adds ? Combination::Unite : Combination::Subtract, solid, body);
}
} // namespace

TopoDS_Edge edgeAt(const Shape& shape, int number)
{
    // Holding the last body also keeps its address from being given to a new one, which IsSame
    // would then take for it.
    thread_local TopoDS_Shape last; // one is asked for after the other
    thread_local std::optional<Edges> edges;
    if (!edges || !last.IsSame(bodyOf(shape))) {
        // This comes before last is set: if it throws, edges is left empty, and the next call
        // builds them again.
        edges.emplace(bodyOf(shape));
        last = bodyOf(shape);
    }
    return edges->at(shape, number);
}

// Draws the face along the way and then, for a taper, turns the sides that the prism made from its
// edges. With a taper, a face for which isBent holds goes to leaningAlongCurves instead.
TopoDS_Shape standingOn(const TopoDS_Face& face, const gp_Vec& way, double taper)
{
    if (taper != 0 && isBent(face))
        return leaningAlongCurves(face, way, taper);
    BRepPrimAPI_MakePrism prism(face, way, true);
    const TopoDS_Shape body = built(prism);
    Journal::replace(face, prism.LastShape());
    if (taper == 0)
        return body;
    const BRepAdaptor_Surface surface(face);
    const gp_Dir direction(way);
    // The plane of the face is the neutral one, so the foot keeps its size and the far end
    // changes: with a way of 10 square to the face and a taper of 0.1 each side is off by 10 *
    // tan(0.1), about 1.003, there. Plane() throws if the face isn't flat.
    BRepOffsetAPI_DraftAngle sides(body);
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
        for (const TopoDS_Shape& side : prism.Generated(edge.Current()))
            sides.Add(TopoDS::Face(side), direction, taper, surface.Plane());
    const TopoDS_Shape leaning = built(sides);
    Journal::tell(body, sides);
    if (!isSound(leaning))
        throw Standard_DomainError("the sides meet below the top");
    return leaning;
}

Sight intoFace(const Shape& solid, int edge, int face)
{
    const FaceBorder border(edgeAt(solid, edge), facesOf(bodyOf(solid)).at(static_cast<std::size_t>(face)));
    const FaceBorder::Place middle = border.at(0.5);
    return {{middle.point.X(), middle.point.Y(), middle.point.Z()},
            {-middle.outwards.X(), -middle.outwards.Y(), -middle.outwards.Z()}};
}

// Where a bevel ends in a corner the kernel may leave an edge that is but a point, and spoils the volume.
static TopoDS_Shape withoutPoints(const TopoDS_Shape& body)
{
    constexpr double shortest = 1e-9; // of the parameters
    BRepTools_ReShape cleaning;
    for (TopExp_Explorer each(body, TopAbs_EDGE); each.More(); each.Next()) {
        const TopoDS_Edge& edge = TopoDS::Edge(each.Current());
        double first = 0, last = 0;
        BRep_Tool::Range(edge, first, last);
        // Being degenerated isn't enough to go: the edge at the tip of a cone is so too, but runs
        // over the whole turn in parameters and has to stay.
        if (BRep_Tool::Degenerated(edge) && last - first < shortest)
            cleaning.Remove(edge);
    }
    const TopoDS_Shape clean = cleaning.Apply(body);
    Journal::tell(body, *cleaning.History());
    return clean;
}

// Between an inner edge and one that sticks out the kernel may draw the corner on along a side: it has more
// ends then than edges had met there.
static bool keepsCorners(BRepFilletAPI_LocalOperation& maker, const std::vector<TopoDS_Edge>& edges,
                         const TopoDS_Shape& before)
{
    TopTools_IndexedDataMapOfShapeListOfShape edgesOfCorner;
    TopExp::MapShapesAndUniqueAncestors(before, TopAbs_VERTEX, TopAbs_EDGE, edgesOfCorner);
    for (const TopoDS_Edge& edge : edges)
        for (TopExp_Explorer corner(edge, TopAbs_VERTEX); corner.More(); corner.Next())
            for (const TopoDS_Shape& face : maker.Generated(corner.Current())) {
                // A patch may have as many ends as edges met at the corner before: where three
                // met, one with three corners passes and one with four fails.
                TopTools_IndexedMapOfShape ends;
                TopExp::MapShapes(face, TopAbs_VERTEX, ends);
                if (ends.Extent() > edgesOfCorner.FindFromKey(corner.Current()).Extent())
                    return false;
            }
    return true;
}

bool keepsOthers(BRepFilletAPI_LocalOperation& maker, const TopoDS_Shape& before)
{
    // The ends of all edges the maker blends, those it took along by itself included. A face with
    // one of these corners may be used up by the blend; one without may not vanish.
    TopTools_IndexedMapOfShape corners;
    for (int line = 1; line <= maker.NbContours(); ++line)
        for (int edge = 1; edge <= maker.NbEdges(line); ++edge)
            TopExp::MapShapes(maker.Edge(line, edge), TopAbs_VERTEX, corners);
    const auto isBeside = [&](const TopoDS_Face& face) {
        for (TopExp_Explorer corner(face, TopAbs_VERTEX); corner.More(); corner.Next())
            if (corners.Contains(corner.Current()))
                return true;
        return false;
    };
    return std::ranges::none_of(
        facesOf(before), [&](const TopoDS_Face& face) { return maker.IsDeleted(face) && !isBeside(face); });
}

// The kernel lets new faces run through others. Only bevels have a size here.
template <class Maker>
static TopoDS_Shape blended(Maker& maker, const std::vector<TopoDS_Edge>& edges, const TopoDS_Shape& before,
                            double reach, const BevelSize* size)
{
    const TopoDS_Shape body = built(maker);
    Journal::tell(before, maker);
    std::vector<Blend> blends;
    for (const TopoDS_Edge& edge : edges)
        for (const TopoDS_Shape& face : maker.Generated(edge))
            blends.push_back({edge, TopoDS::Face(face)});
    if (!areRight(blends, reach, body, before) || !keepsOthers(maker, before) ||
        (size && !(areAsWide(blends, *size, body, before) && keepsCorners(maker, edges, before))))
        throw Refusal(Zorv::eBlendTooLarge);
    return withoutPoints(withoutOldSeams(maker, before, body));
}

// The line gets its size as it is added.
template <class Maker, class Add>
static void addLine(Maker& maker, const TopoDS_Edge& edge, Start start, const Add& add)
{
    if (maker.Contour(edge) != 0) // it goes on from one before it
        return;
    add(edge);
    // It is 0 where the maker didn't take the edge. An open line stays as it is, and one of a
    // single edge has no next one.
    const int line = maker.Contour(edge);
    if (start == Start::AtEdge || line == 0 || !maker.Closed(line) || maker.NbEdges(line) < 2)
        return;
    // Removing the edge takes its whole line away, and adding the next one lets the maker follow
    // it round again: a, b, c becomes b, c, a. The next edge has to be read before the line is
    // gone.
    const TopoDS_Edge next = maker.Edge(line, 2);
    maker.Remove(edge);
    add(next);
}

// Between bent faces roundings are splines, which may lie as far off as much of a small radius.
static void fitFinely(BRepFilletAPI_MakeFillet& maker, double radius)
{
    constexpr double small = 0.11, share = 1e-4;
    // For a radius of 0.05 the allowance in space becomes 0.000005. It holds for the whole maker,
    // so the last small radius added decides, and a larger one after it leaves it.
    if (radius < small) // the other numbers are the kernel's own
        maker.SetParams(1e-2, 1e-4, 1e-5, share * radius, 1e-5, 1e-3);
}

void addRounding(BRepFilletAPI_MakeFillet& maker, const TopoDS_Edge& edge, double radius, Start start)
{
    fitFinely(maker, radius);
    addLine(maker, edge, start, [&](const TopoDS_Edge& first) { maker.Add(radius, first); });
}

template <class Make> static TopoDS_Shape fromAnyEdge(const Make& make)
{
    // A failure and an unsound body both lead to the second try. That one isn't guarded, so its
    // exception reaches the caller.
    const TopoDS_Shape made = guarded([&] { return make(Start::AtEdge); }, TopoDS_Shape());
    return made.IsNull() || !isSound(made) ? make(Start::AtNextEdge) : made;
}

TopoDS_Shape roundEdges(const Shape& solid, const std::vector<EdgeRadius>& edges)
{
    const TopoDS_Shape body = bodyOf(solid);
    drawLinesInPlanes(body);
    const KnownBorders known(body);
    // There has to be at least one edge. The largest radius stands for all in the check of the
    // blends.
    const double reach = std::ranges::max(edges, {}, &EdgeRadius::radius).radius;
    return fromAnyEdge([&](Start start) {
        BRepFilletAPI_MakeFillet maker(body);
        std::vector<TopoDS_Edge> chosen;
        for (const EdgeRadius& each : edges) {
            chosen.push_back(edgeAt(solid, each.edge));
            addRounding(maker, chosen.back(), each.radius, start);
        }
        return blended(maker, chosen, body, reach, nullptr);
    });
}

// The face itself, or the one that goes on from it in its plane.
static TopoDS_Face faceInPlaneAt(const TopoDS_Shape& body, const TopoDS_Edge& edge, const TopoDS_Face& face)
{
    for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next())
        if (each.Current().IsSame(edge))
            return face;
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(body, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    const TopTools_ListOfShape& own = facesOfEdge.FindFromKey(edge);
    const BRepAdaptor_Surface plane(face);
    if (plane.GetType() != GeomAbs_Plane)
        return face;
    // Only the directions of the planes are compared, and the first flat neighbour that fits is
    // taken; if none does, the given face goes to the maker as it is.
    for (const TopoDS_Shape& each : own)
        if (const BRepAdaptor_Surface other(TopoDS::Face(each));
            other.GetType() == GeomAbs_Plane &&
            other.Plane().Axis().IsParallel(plane.Plane().Axis(), tolerance))
            return TopoDS::Face(each);
    return face;
}

TopoDS_Shape bevelEdges(const Shape& solid, const std::vector<int>& edges, int face, double inFace,
                        double beside)
{
    const TopoDS_Shape body = bodyOf(solid);
    const TopoDS_Face base = facesAt(solid, {face}).front();
    drawLinesInPlanes(body);
    const KnownBorders known(body);
    const BevelSize wanted{base, inFace, beside};
    return fromAnyEdge([&](Start start) {
        BRepFilletAPI_MakeChamfer maker(body);
        std::vector<TopoDS_Edge> chosen;
        for (const int number : edges) {
            chosen.push_back(edgeAt(solid, number));
            // The face is looked up for the edge really added: from the next edge on it may be
            // another piece of the same plane.
            addLine(maker, chosen.back(), start, [&](const TopoDS_Edge& first) {
                maker.Add(inFace, beside, first, faceInPlaneAt(body, first, base));
            });
        }
        return blended(maker, chosen, body, std::max(inFace, beside), &wanted);
    });
}

ShapeResult extrudeFaces(const Shape& solid, const std::vector<int>& faces, double height, double taper)
{
    TopoDS_Shape body = bodyOf(solid);
    ShapeResult result{Zorv::eNothingThere, nullptr};
    for (const int number : faces) {
        // From the solid as it was: the numbers don't fit the body that grows with each step.
        const TopoDS_Face face = facesAt(solid, {number}).front();
        const bool isFlat = BRepAdaptor_Surface(face).GetType() == GeomAbs_Plane;
        // A bent face is passed over, without an error, unless it is a marked field and there is
        // no taper.
        if (!isFlat && (taper != 0 || markedFieldsOf(solid, {number}).empty()))
            continue;
        const TopoDS_Shape part =
            isFlat ? standingOn(face, gp_Vec(outwards(face)) * height, taper) : bodyOnField(face, height);
        // Below 0 the way points into the solid, so the part is cut out of it. The first failure
        // ends the loop and is what the caller gets.
        result = combinedWith(body, part, height > 0);
        if (result.status != Zorv::eOk)
            break;
        body = bodyOf(*result.shape);
    }
    return result;
}

TopoDS_Shape cleaned(const Shape& solid)
{
    ShapeUpgrade_UnifySameDomain merging(TurnedSeams(bodyOf(solid)).body(), true, true, false);
    merging.Build();
    return merging.Shape();
}

std::vector<SharedShape> piecesOf(const Shape& solid)
{
    std::vector<SharedShape> pieces;
    // Solids that shapeOf gives no shape for are left out, so the list may be shorter than the
    // number of solids, or empty.
    for (TopExp_Explorer piece(bodyOf(solid), TopAbs_SOLID); piece.More(); piece.Next())
        if (const ShapeResult result = shapeOf(piece.Current()); result.shape)
            pieces.push_back(result.shape);
    return pieces;
}
} // namespace zr::kernel
