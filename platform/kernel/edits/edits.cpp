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
#include "kernel/edits/corner_joints.h"
#include "kernel/edits/known_borders.h"
#include "kernel/edits/marked_fields.h"
#include "kernel/edits/roundings.h"
#include "kernel/forms/disguises.h"
#include "kernel/forms/journal.h"
#include "kernel/forms/old_seams.h"
#include "kernel/forms/points.h"
#include "kernel/forms/same_numbers.h"
#include "kernel/forms/turned_seams.h"
#include "kernel/guard/guarded.h"
#include "kernel/guard/patience.h"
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
    thread_local TopoDS_Shape last; // one is asked for after the other
    thread_local std::optional<Edges> edges;
    if (!edges || !last.IsSame(bodyOf(shape))) {
        edges.emplace(bodyOf(shape));
        last = bodyOf(shape);
    }
    return edges->at(shape, number);
}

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
                TopTools_IndexedMapOfShape ends;
                TopExp::MapShapes(face, TopAbs_VERTEX, ends);
                if (ends.Extent() > edgesOfCorner.FindFromKey(corner.Current()).Extent())
                    return false;
            }
    return true;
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
    if (!areRight(blends, reach, body, before) ||
        (size && !(areAsWide(blends, *size, body, before) && keepsCorners(maker, edges, before))))
        throw Refusal(Zorv::eBlendTooLarge);
    return withoutPoints(withoutOldSeams(maker, before, body));
}

// A blend gets the body and its parts from a disguise.
template <class Blend> static TopoDS_Shape blendedAnyhow(const TopoDS_Shape& body, const Blend& blend)
{
    for (const Disguise::Form form : {Disguise::Form::Own, Disguise::Form::Longer}) {
        const auto blendSo = [&] {
            const Disguise disguise(body, form);
            const bool isSame = form != Disguise::Form::Own && disguise.changesNothing();
            return isSame ? TopoDS_Shape() : disguise.takenOff(blend(disguise));
        };
        const TopoDS_Shape made = guarded(blendSo, TopoDS_Shape());
        if (!made.IsNull() && isSound(made))
            return made;
    }
    const Disguise disguise(body, Disguise::Form::Any);
    return disguise.takenOff(blend(disguise));
}

int beginFurtherOn(BRepFilletAPI_LocalOperation& maker, const TopoDS_Edge& edge, int further)
{
    maker.Add(edge);
    const int line = maker.Contour(edge);
    if (line == 0 || !maker.Closed(line))
        return 1;
    const int count = maker.NbEdges(line);
    if (further % count != 0) {
        const TopoDS_Edge first = maker.Edge(line, 1 + further % count);
        maker.Remove(edge);
        maker.Add(first);
    }
    return count;
}

// The maker is told for each edge how far its blend reaches.
template <class Maker, class SetSize>
static TopoDS_Shape blendedFromAnywhere(const TopoDS_Shape& body, const std::vector<TopoDS_Edge>& edges,
                                        double reach, const SetSize& setSize, const BevelSize* size = nullptr)
{
    drawLinesInPlanes(body);
    const KnownBorders known(body);
    for (int further = 0, most = 1;; ++further) {
        Maker maker(body);
        for (std::size_t i = 0; i < edges.size(); ++i) {
            const bool isNew = maker.Contour(edges[i]) == 0; // else it goes on from one before it
            if (isNew)
                most = std::max(most, beginFurtherOn(maker, edges[i], further));
            setSize(maker, i, isNew);
        }
        const auto make = [&] { return blended(maker, edges, body, reach, size); };
        if (further + 1 >= most)
            return make();
        if (const TopoDS_Shape made = guarded(make, TopoDS_Shape()); !made.IsNull() && isSound(made))
            return made;
    }
}

void fitFinely(BRepFilletAPI_MakeFillet& maker, double radius)
{
    constexpr double small = 0.11, share = 1e-4;
    if (radius < small) // the other numbers are the kernel's own
        maker.SetParams(1e-2, 1e-4, 1e-5, share * radius, 1e-5, 1e-3);
}

static TopoDS_Shape roundTogether(const Shape& solid, const std::vector<EdgeRadius>& edges)
{
    const double reach = std::ranges::max(edges, {}, &EdgeRadius::radius).radius;
    return blendedAnyhow(bodyOf(solid), [&](const Disguise& sides) {
        std::vector<TopoDS_Edge> chosen;
        for (const EdgeRadius& each : edges)
            chosen.push_back(sides.now(edgeAt(solid, each.edge)));
        return blendedFromAnywhere<BRepFilletAPI_MakeFillet>(
            sides.body(), chosen, reach, [&](BRepFilletAPI_MakeFillet& maker, std::size_t i, bool) {
                fitFinely(maker, edges[i].radius);
                maker.Add(edges[i].radius, chosen[i]);
            });
    });
}

TopoDS_Shape roundEdges(const Shape& solid, const std::vector<EdgeRadius>& edges)
{
    EdgesToBlend wanted;
    std::ranges::transform(edges, std::back_inserter(wanted.edges), &EdgeRadius::edge);
    return blendedUnderJoints(solid, wanted, [&](const Shape& whole, const EdgesToBlend& there) {
        std::vector<EdgeRadius> same = edges;
        for (std::size_t i = 0; i < same.size(); ++i)
            same[i].edge = there.edges[i];
        return roundTogether(whole, same);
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
    for (const TopoDS_Shape& each : own)
        if (const BRepAdaptor_Surface other(TopoDS::Face(each));
            other.GetType() == GeomAbs_Plane &&
            other.Plane().Axis().IsParallel(plane.Plane().Axis(), tolerance))
            return TopoDS::Face(each);
    return face;
}

static TopoDS_Shape bevelTogether(const Shape& solid, const std::vector<int>& edges, int face, double inFace,
                                  double beside)
{
    const TopoDS_Face base = facesAt(solid, {face}).front();
    const auto bevelAs = [&](double one, double other) {
        return blendedAnyhow(bodyOf(solid), [&](const Disguise& sides) {
            std::vector<TopoDS_Edge> chosen;
            for (const int number : edges)
                chosen.push_back(sides.now(edgeAt(solid, number)));
            const BevelSize wanted{sides.now(base), inFace, beside};
            return blendedFromAnywhere<BRepFilletAPI_MakeChamfer>(
                sides.body(), chosen, std::max(inFace, beside),
                [&](BRepFilletAPI_MakeChamfer& maker, std::size_t i, bool isNew) {
                    if (isNew && maker.Contour(chosen[i]) != 0)
                        maker.SetDists(
                            one, other, maker.Contour(chosen[i]),
                            sides.now(faceInPlaneAt(bodyOf(solid), edgeAt(solid, edges[i]), base)));
                },
                &wanted);
        });
    };
    const auto asTold = [&] { return bevelAs(inFace, beside); };
    if (inFace == beside)
        return asTold();
    const TopoDS_Shape made = guarded(asTold, TopoDS_Shape());
    const bool isMade = !made.IsNull() && isSound(made);
    return isMade ? made : bevelAs(beside, inFace); // next to others the kernel takes the one for the other
}

// Edges that run on into each other.
static std::vector<std::vector<int>> linesOf(const Shape& solid, std::vector<int> edges)
{
    std::vector<std::vector<int>> lines;
    while (!edges.empty()) {
        const std::vector<int> all = edgesRoundedWith(solid, {edges.front()});
        const auto others = std::ranges::stable_partition(
            edges, [&](int edge) { return std::ranges::find(all, edge) != all.end(); });
        lines.emplace_back(edges.begin(), others.begin());
        edges.erase(edges.begin(), others.begin());
    }
    return lines;
}

// At corners between edges that stick out and inner ones it shows which line came first.
static bool stickOut(const Shape& solid, const std::vector<int>& edges)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndAncestors(bodyOf(solid), TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    return std::ranges::all_of(edges, [&](int number) {
        const TopoDS_Edge edge = edgeAt(solid, number);
        const TopTools_ListOfShape& sides = facesOfEdge.FindFromKey(edge);
        return ChFi3d::DefineConnectType(edge, TopoDS::Face(sides.First()), TopoDS::Face(sides.Last()),
                                         tolerance, true) == ChFiDS_Convex;
    });
}

// Round a corner a line may go on in a bevel of its own.
static TopoDS_Shape withoutNewSeams(const Shape& before, const TopoDS_Shape& body)
{
    const SharedShape now = shapeOf(body).shape;
    const std::vector<TopoDS_Face> faces = facesOf(body);
    TopTools_MapOfShape edges, seams;
    for (int number = 0; now && number < std::ssize(faces); ++number)
        if (faceLike(before, *now, number) < 0)
            for (TopExp_Explorer edge(faces.at(static_cast<std::size_t>(number)), TopAbs_EDGE); edge.More();
                 edge.Next())
                if (!edges.Add(edge.Current()))
                    seams.Add(edge.Current());
    return mergedAcross(seams, body);
}

// Each line ends at the bevel of the one before: so the kernel finds corners, as at the tip of an arch, that
// it doesn't find between two new ones.
static TopoDS_Shape bevelOneByOne(const Shape& solid, const std::vector<std::vector<int>>& lines, int face,
                                  double inFace, double beside)
{
    TopoDS_Shape body = bodyOf(solid);
    for (const std::vector<int>& line : lines) {
        const SharedShape now = shapeOf(body).shape;
        const int base = now ? faceLike(*now, solid, face) : -1;
        std::vector<int> edges;
        for (const int edge : line)
            edges.push_back(now ? edgeLike(*now, solid, edge) : -1);
        if (base < 0 || std::ranges::find(edges, -1) != edges.end())
            throw Refusal(Zorv::eNoSuchShape);
        body = bevelTogether(*now, edges, base, inFace, beside);
    }
    return withoutNewSeams(solid, body);
}

// Where an inner edge and one that sticks out meet, the last digits of the corner's place decide whether the
// kernel finds it. It draws that best while the bevel is small.
static TopoDS_Shape bevelElsewhere(const Shape& solid, const std::vector<int>& edges, int face, double inFace,
                                   double beside)
{
    constexpr double best = 0.05;
    const double size = std::exp2(std::round(std::log2(best / std::max(inFace, beside)))); // rounds nothing
    const ZrGeVector3d places[] = {{1, 1, 1},          {0, 0, 0}, {100, 100, 100},
                                   {1000, 1000, 1000}, {1, 0, 0}, {37, 61, 83}};
    for (const ZrGeVector3d& place : places) {
        demandPatience();
        const ZrGeMatrix3d way = ZrGeMatrix3d::translation(place) * ZrGeMatrix3d::scaling(size);
        const auto make = [&] {
            const SharedShape there = numberedAs(solid, shapeOf(moved(bodyOf(solid), way)).shape);
            return there ? moved(bevelTogether(*there, edges, face, inFace * size, beside * size),
                                 way.inverse())
                         : TopoDS_Shape();
        };
        if (const TopoDS_Shape made = guarded(make, TopoDS_Shape()); !made.IsNull() && isSound(made))
            return made;
    }
    throw Refusal(Zorv::eBlendTooLarge);
}

static TopoDS_Shape bevelAnyhow(const Shape& solid, const std::vector<int>& edges, int face, double inFace,
                                double beside)
{
    const auto together = [&] { return bevelTogether(solid, edges, face, inFace, beside); };
    if (const TopoDS_Shape made = guarded(together, TopoDS_Shape()); !made.IsNull() && isSound(made))
        return made;
    demandPatience();
    if (!stickOut(solid, edges))
        return bevelElsewhere(solid, edges, face, inFace, beside);
    std::vector<std::vector<int>> lines = linesOf(solid, edges);
    const std::size_t tries = lines.size() > 1 ? lines.size() : 0;
    for (std::size_t i = 0; i < tries; ++i) { // it may depend on which one is the first
        demandPatience();
        const auto make = [&] { return bevelOneByOne(solid, lines, face, inFace, beside); };
        if (const TopoDS_Shape made = guarded(make, TopoDS_Shape()); !made.IsNull() && isSound(made))
            return made;
        std::ranges::rotate(lines, lines.begin() + 1);
    }
    throw Refusal(Zorv::eBlendTooLarge);
}

// Where edges stick out something goes. In a small body the kernel may turn a bevel over that is as wide as
// its face.
static bool hasGrown(const TopoDS_Shape& bevelled, const Shape& body, const std::vector<int>& edges)
{
    constexpr double inexact = 1e-3; // of the whole
    return body.isSolid() && stickOut(body, edges) &&
           massOf(bevelled).volume > massOf(bodyOf(body)).volume * (1 + inexact);
}

TopoDS_Shape bevelEdges(const Shape& solid, const std::vector<int>& edges, int face, double inFace,
                        double beside)
{
    return blendedUnderJoints(solid, {edges, face}, [&](const Shape& whole, const EdgesToBlend& there) {
        const TopoDS_Shape made = bevelAnyhow(whole, there.edges, there.face, inFace, beside);
        if (hasGrown(made, whole, there.edges))
            throw Refusal(Zorv::eBlendTooLarge);
        return made;
    });
}

ShapeResult extrudeFaces(const Shape& solid, const std::vector<int>& faces, double height, double taper)
{
    TopoDS_Shape body = bodyOf(solid);
    ShapeResult result{Zorv::eNothingThere, nullptr};
    for (const int number : faces) {
        const TopoDS_Face face = facesAt(solid, {number}).front();
        const bool isFlat = BRepAdaptor_Surface(face).GetType() == GeomAbs_Plane;
        if (!isFlat && (taper != 0 || markedFieldsOf(solid, {number}).empty()))
            continue;
        const TopoDS_Shape part =
            isFlat ? standingOn(face, gp_Vec(outwards(face)) * height, taper) : bodyOnField(face, height);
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
    for (TopExp_Explorer piece(bodyOf(solid), TopAbs_SOLID); piece.More(); piece.Next())
        if (const ShapeResult result = shapeOf(piece.Current()); result.shape)
            pieces.push_back(result.shape);
    return pieces;
}
} // namespace zr::kernel
