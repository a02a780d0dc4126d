/*
 * Makes new sheets from given ones: moved, trimmed, rounded, freed of trims or lengthened, and
 * bodies from the rooms between them. Trims and fillets share one path: all bodies are split by
 * each other, a ray along the click picks a face, and the part grows from that face until it meets
 * a cut. A CutPart carries the click and its sides of the cutters from one call to the next, so it
 * has to be brought up to date before the part is taken. What comes out is mostly sewn from loose
 * faces, and failures leave as Standard_DomainError.
 */
#include "kernel/sheets/sheet_edits.h"

#include <algorithm>
#include <Bnd_Box.hxx>
#include <BOPAlgo_MakerVolume.hxx>
#include <BOPTools_AlgoTools3D.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_BuilderAlgo.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepFill.hxx>
#include <BRepFilletAPI_MakeFillet.hxx>
#include <BRepLProp_SLProps.hxx>
#include <BRepTools.hxx>
#include <BRepTools_ReShape.hxx>
#include <cmath>
#include <ElCLib.hxx>
#include <Geom_BoundedSurface.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <GeomConvert.hxx>
#include <GeomLib.hxx>
#include <gp_Lin.hxx>
#include <IntTools_Context.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <ShapeFix_Shell.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopTools_ListOfShape.hxx>
#include <utility>

#include "kernel/bodies/booleans.h"
#include "kernel/edits/edits.h"
#include "kernel/forms/points.h"
#include "kernel/forms/turned_seams.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"
#include "kernel/sheets/face_border.h"
#include "kernel/sheets/fronts.h"
#include "kernel/sheets/sheet_spans.h"
#include "kernel/sheets/sheets.h"
#include "kernel/walls/offsets.h"
#include "kernel/walls/thick_nets.h"
#include "modeler/surface_trims.h"

namespace zr::kernel
{
namespace
{
// Mostly a length, for sewing and for telling distances apart, but straightStrip also uses it as
// an angle in radians.
constexpr double tolerance = 1e-6;

// Takes vectors of faces as well as of shapes. Borders within the tolerance of each other become
// shared edges. The result may be a single face, a shell or a compound, so a caller that needs one
// piece has to look at its type.
template <class Bodies> TopoDS_Shape sewn(const Bodies& bodies)
{
    BRepBuilderAPI_Sewing sewing(tolerance);
    for (const TopoDS_Shape& body : bodies)
        sewing.Add(body);
    sewing.Perform();
    if (sewing.SewedShape().IsNull())
        throw Standard_DomainError("nothing is left");
    return sewing.SewedShape();
}

// Sewn, and without edges that part nothing.
template <class Bodies> TopoDS_Shape merged(const Bodies& bodies)
{
    // The first two flags join edges on the same curve and faces on the same surface. The last one
    // keeps B-splines from being strung together into one.
    ShapeUpgrade_UnifySameDomain merging(TurnedSeams(sewn(bodies)).body(), true, true, false);
    merging.Build();
    return merging.Shape();
}

std::vector<TopoDS_Shape> bodiesOf(const std::vector<SharedShape>& shapes)
{
    std::vector<TopoDS_Shape> bodies;
    for (const SharedShape& shape : shapes)
        bodies.push_back(bodyOf(*shape));
    return bodies;
}
} // namespace

TopoDS_Shape offsetSheets(const std::vector<SharedShape>& sheets, double distance)
{
    // Several sheets are sewn before they move, so that neighbours go as one body and stay joined
    // at their common edges.
    const TopoDS_Shape whole =
        withOneFront(sheets.size() == 1 ? bodyOf(*sheets.front()) : sewn(bodiesOf(sheets)));
    if (turnsInsideOut(whole, distance))
        throw Standard_DomainError("it bends too sharply");
    // A null shape stands for an attempt that didn't pass. Both ways of moving are measured
    // against the sheet as it was before, not against each other.
    const auto unlessWrong = [&](const TopoDS_Shape& moved) {
        return isSound(moved) && isAsFarAway(moved, whole, distance) ? moved : TopoDS_Shape();
    };
    const TopoDS_Shape moved = byKernelOrAsNet(
        whole, [&] { return unlessWrong(offsetShape(whole, distance, tolerance, false)); },
        [&] { return unlessWrong(moveNet(whole, distance)); });
    if (moved.IsNull())
        throw Standard_DomainError("nothing leads there");
    return moved;
}

static ShapeResult enclosedBy(const std::vector<TopoDS_Shape>& bodies, double gap)
{
    BOPAlgo_MakerVolume maker;
    for (const TopoDS_Shape& body : bodies)
        maker.AddArgument(body);
    // Intersecting first lets sheets that pass through each other close off a room. Without it
    // they would have to share their edges already.
    maker.SetIntersect(true);
    // The same bodies are used again for the next gap and belong to other shapes as well, so their
    // tolerances must not change here.
    maker.SetNonDestructive(true);
    maker.SetAvoidInternalShapes(true);
    maker.SetFuzzyValue(gap);
    maker.Perform();
    if (maker.HasErrors())
        throw Standard_DomainError("no result");
    // This stays the answer when the faces close off no room. Otherwise the first solid starts the
    // body and the later ones are united with it, until one of these steps yields no shape; that
    // result is then returned with its status.
    ShapeResult whole{Zorv::eNothingThere, nullptr};
    for (TopExp_Explorer room(maker.Shape(), TopAbs_SOLID); room.More(); room.Next()) {
        whole = whole.shape ? combine(Combination::Unite, bodyOf(*whole.shape), room.Current())
                            : shapeOf(room.Current());
        if (!whole.shape)
            break;
    }
    return whole;
}

// Patches and blends end beside the borders that they were made for, by up to some millionths of their size.
ShapeResult enclosedBy(const std::vector<SharedShape>& shapes)
{
    const std::vector<TopoDS_Shape> bodies = bodiesOf(shapes);
    Bnd_Box room;
    for (const TopoDS_Shape& body : bodies)
        BRepBndLib::Add(body, room, false);
    const double size = std::sqrt(room.SquareExtent());
    ShapeResult first;
    // The exact attempt comes first, since a wider gap may also melt small details together. For
    // bodies with a diagonal of 1000 the gaps are 0, 0.003 and 0.03.
    for (const double share : {0., 3e-6, 3e-5}) {
        const ShapeResult made = guardedShape([&] { return enclosedBy(bodies, share * size); });
        if (made.shape && isSound(bodyOf(*made.shape)))
            return made;
        // If no gap gives a sound body, the caller gets the outcome of the exact attempt, whatever
        // that was.
        if (share == 0)
            first = made;
    }
    return first;
}

// --- Parts of surfaces that cross each other ---

namespace
{
// Clicks on an outline may miss the face by a little.
std::size_t faceInSight(const std::vector<TopoDS_Face>& faces, const Sight& sight)
{
    Bnd_Box box;
    for (const TopoDS_Face& face : faces)
        BRepBndLib::Add(face, box);
    const gp_Pnt low = box.CornerMin(), high = box.CornerMax();
    const gp_Dir way = directionOf(sight.direction);
    // Just the line counts, not where on it the click lies. Its start is moved to one box
    // diagonal, plus 1, before the middle of the box, and the ray is twice that long. No point of
    // the box is more than half a diagonal from the middle along the line, so the ray passes all
    // faces.
    gp_Lin line(pointOf(sight.point), way);
    const double size = low.Distance(high) + 1;
    const double middle = ElCLib::Parameter(line, gp_Pnt((low.XYZ() + high.XYZ()) / 2));
    line.SetLocation(ElCLib::Value(middle - size, line)); // before all of them
    const TopoDS_Edge ray = BRepBuilderAPI_MakeEdge(line, 0, 2 * size);
    std::size_t nearest = 0;
    double least = INFINITY, depth = INFINITY;
    for (std::size_t i = 0; i < faces.size(); ++i) {
        const BRepExtrema_DistShapeShape gap(ray, faces[i]);
        for (int n = 1; gap.IsDone() && n <= gap.NbSolution(); ++n) {
            const double behind = gap.PointOnShape1(n).Distance(line.Location());
            // The smaller miss wins, and among equal misses the hit nearest to the start of the
            // ray. With two faces hit at depths 9 and 5, both at gap 0, the second replaces the
            // first; a face missed by 0.2 loses to either. Infinite start values let the first
            // solution through.
            if (gap.Value() > least + tolerance || (gap.Value() > least - tolerance && behind >= depth))
                continue;
            nearest = i;
            least = gap.Value();
            depth = behind;
        }
    }
    // A ray that misses all faces still picks the nearest one. This is reached when there are no
    // faces or no distance could be found.
    if (!std::isfinite(least))
        throw Standard_DomainError("nothing is there");
    return nearest;
}

// Bodies that cut each other where they meet.
class Crossing
{
public:
    // Splits the bodies by each other without uniting them. Pieces that meet at a cut then share
    // its edge as the same shape, and the methods below rely on this: they compare edges by
    // identity, not by place.
    explicit Crossing(const std::vector<TopoDS_Shape>& bodies) : m_bodies(bodies)
    {
        TopTools_ListOfShape all;
        for (const TopoDS_Shape& body : bodies)
            all.Append(body);
        m_fusion.SetArguments(all);
        m_fusion.SetNonDestructive(true);
        m_fusion.Build();
        if (m_fusion.HasErrors())
            throw Standard_DomainError("no result");
    }

    using Faces = std::vector<TopoDS_Face>;
    // Together these are all faces that the body has after the split. Empty others mean that no
    // cut parts the body at the click.
    struct Parts {
        Faces seen, others;
    };
    // The part of one of them that the user clicks on reaches as far as the next cut.
    Parts partsOf(const TopoDS_Shape& body, const Sight& sight)
    {
        // All faces start in others, and takenFrom moves the part out of it. The index from
        // faceInSight holds for that list just until the first face is taken.
        Parts parts{{}, facesOf(body)};
        parts.seen = takenFrom(parts.others, faceInSight(parts.others, sight), jointsOf(body));
        return parts;
    }

    Faces facesOf(const TopoDS_Shape& body)
    {
        Faces faces;
        for (TopoDS_Shape& face : piecesOf(body, TopAbs_FACE))
            faces.push_back(TopoDS::Face(face));
        return faces;
    }

    // Edges that it had before, but for those along which others cut it: a roof is parted at its ridge.
    TopTools_IndexedMapOfShape jointsOf(const TopoDS_Shape& body)
    {
        // Edges that a cut draws across a face don't stem from the body's own edges, so they can't
        // get into the joints. The cuts are needed for own edges that another body runs along:
        // with a cutter through the ridge of a roof, the ridge is one of the cutter's edges too
        // and stops being a joint.
        TopTools_IndexedMapOfShape joints, cuts;
        for (const TopoDS_Shape& other : m_bodies)
            if (!other.IsSame(body))
                for (const TopoDS_Shape& face : piecesOf(other, TopAbs_FACE))
                    TopExp::MapShapes(face, TopAbs_EDGE, cuts);
        for (const TopoDS_Shape& edge : piecesOf(body, TopAbs_EDGE))
            if (!cuts.Contains(edge))
                joints.Add(edge);
        return joints;
    }

    // With those that go on from it behind joints.
    static Faces takenFrom(Faces& faces, std::size_t first, const TopTools_IndexedMapOfShape& joints)
    {
        Faces part;
        const auto take = [&](std::size_t i) {
            part.push_back(faces[i]);
            faces.erase(faces.begin() + static_cast<std::ptrdiff_t>(i));
        };
        take(first);
        // The part grows while it is searched, so faces taken late are starting points as well:
        // from A the first round takes B, the second takes C behind B. The inner loop runs
        // backwards because erasing shifts just the faces that it has already looked at.
        for (std::size_t done = 0; done < part.size(); ++done)
            for (std::size_t i = faces.size(); i-- > 0;)
                if (haveCommonEdge(part[done], faces[i], joints))
                    take(i);
        return part;
    }

private:
    std::vector<TopoDS_Shape> piecesOf(const TopoDS_Shape& body, TopAbs_ShapeEnum kind)
    {
        // An edge between two faces turns up twice in the body; the map keeps it once.
        TopTools_IndexedMapOfShape before;
        TopExp::MapShapes(body, kind, before);
        std::vector<TopoDS_Shape> now;
        for (int i = 1; i <= before.Extent(); ++i) {
            // The list is empty both for a shape that stayed as it was and for one that is gone,
            // so IsDeleted has to tell them apart. An unchanged shape stands for itself.
            const TopTools_ListOfShape& pieces = m_fusion.Modified(before(i));
            if (pieces.IsEmpty() && !m_fusion.IsDeleted(before(i)))
                now.push_back(before(i));
            now.insert(now.end(), pieces.begin(), pieces.end());
        }
        return now;
    }

    // Sharing an edge isn't enough: two pieces on either side of a cut share that edge too, but it
    // is not among the joints and so keeps them apart.
    static bool haveCommonEdge(const TopoDS_Face& a, const TopoDS_Face& b,
                               const TopTools_IndexedMapOfShape& among)
    {
        TopTools_IndexedMapOfShape edges;
        TopExp::MapShapes(a, TopAbs_EDGE, edges);
        for (TopExp_Explorer edge(b, TopAbs_EDGE); edge.More(); edge.Next())
            if (edges.Contains(edge.Current()) && among.Contains(edge.Current()))
                return true;
        return false;
    }

    // Copies that refer to the same underlying shapes. A body asked about must be one of those
    // given to the constructor, or IsSame won't recognize it and its own edges count as cuts.
    const std::vector<TopoDS_Shape> m_bodies;
    BRepAlgoAPI_BuilderAlgo m_fusion;
};
} // namespace

namespace
{
// The part of a sheet that goes stays on its side of the cutters, wherever these have moved to.
class SideOfCutters
{
public:
    SideOfCutters(const std::vector<TopoDS_Shape>& cutters, const TopTools_IndexedMapOfShape& joints)
        : m_cutters(cutters), m_joints(joints)
    {
    }

    // Gives one entry per cutter, in their order. Border edges of the sheet that no cutter touches
    // are joints too, so what is examined here are the cuts. An entry stays 0 if no cut of the
    // part could be matched to that cutter, and holds both flags if the part has cuts on both of
    // its sides.
    std::vector<int> of(const Crossing::Faces& part) const
    {
        std::vector<int> sides(m_cutters.size());
        for (const TopoDS_Face& face : part)
            for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
                if (!m_joints.Contains(edge.Current()))
                    add(FaceBorder(TopoDS::Edge(edge.Current()), face), sides);
        return sides;
    }

private:
    void add(const FaceBorder& cut, std::vector<int>& sides) const
    {
        constexpr double asideOfSeams = 0.43, near = 1e-4;
        // One point stands for the entire cut. It lies off the middle, where a seam of the cutter
        // is likelier to cross.
        const FaceBorder::Place place = cut.at(asideOfSeams);
        const TopoDS_Vertex point = BRepBuilderAPI_MakeVertex(place.point);
        for (std::size_t i = 0; i < m_cutters.size(); ++i) {
            const BRepExtrema_DistShapeShape gap(point, m_cutters[i]);
            // A cutter farther away didn't make this cut. At a corner of the cutter there is no
            // single face to take a normal from.
            if (!gap.IsDone() || gap.Value() > near || gap.SupportTypeShape2(1) == BRepExtrema_IsVertex)
                continue;
            const TopoDS_Shape under = gap.SupportOnShape2(1); // an edge where the cutter ends at the sheet
            const TopoDS_Face face = gap.SupportTypeShape2(1) == BRepExtrema_IsInFace
                                         ? TopoDS::Face(under)
                                         : faceBeside(m_cutters[i], TopoDS::Edge(under));
            const gp_Pnt2d flat =
                ShapeAnalysis_Surface(BRep_Tool::Surface(face)).ValueOfUV(place.point, near);
            BRepLProp_SLProps there(BRepAdaptor_Surface(face), flat.X(), flat.Y(), 1, tolerance);
            if (!there.IsNormalDefined())
                continue;
            // Outwards leads from the part across the cut. If it goes along the cutter's normal,
            // the part lies behind the cutter: with the normal up and the part below, lean is
            // positive and a forward face gives Back. A reversed face has its front on the other
            // side of the surface, so there the same lean gives Front.
            const double lean = place.outwards.Dot(gp_Vec(there.Normal()));
            const bool isBehind = (lean > 0) == (face.Orientation() != TopAbs_REVERSED);
            sides[i] |= isBehind ? CutPart::Back : CutPart::Front;
        }
    }

    // Both are references and have to outlive this object. In partedBy they are locals that last
    // longer than the call to findAgain.
    const std::vector<TopoDS_Shape>& m_cutters;
    const TopTools_IndexedMapOfShape& m_joints;
};

// Through one of the faces, and none of the others before it, if that can be.
Sight sightThrough(std::size_t i, const Crossing::Faces& faces)
{
    gp_Pnt point;
    gp_Pnt2d flat;
    const Handle(IntTools_Context) context = new IntTools_Context;
    // The point has to lie inside the face, clear of its holes and borders, so that a ray through
    // it really hits the face.
    if (BOPTools_AlgoTools3D::PointInFace(faces[i], point, flat, context) != 0)
        throw Standard_DomainError("it has no room");
    BRepLProp_SLProps there(BRepAdaptor_Surface(faces[i]), flat.X(), flat.Y(), 1, tolerance);
    const gp_Dir way = there.IsNormalDefined() ? there.Normal() : gp::DZ();
    const Sight sight{{point.X(), point.Y(), point.Z()}, {way.X(), way.Y(), way.Z()}};
    // A ray starts before all faces, whatever its point, so another face can come first from this
    // end. Then the same line is followed from the other end.
    return faceInSight(faces, sight) == i ? sight : Sight{sight.point, -sight.direction};
}

// Where the cutters have moved past its sight, the part is the one on the same sides of them.
void findAgain(CutPart& part, const Crossing::Faces& faces, const SideOfCutters& side,
               const TopTools_IndexedMapOfShape& joints)
{
    Crossing::Faces rest = faces, alike;
    const Crossing::Faces seen = Crossing::takenFrom(rest, faceInSight(rest, part.sight), joints);
    if (rest.empty())
        return; // nothing is parted
    // The part gets its present sides at once, so the early returns below leave these recorded.
    // This also serves the first call, when the sides are still unknown and there is nothing to
    // compare with.
    const std::vector<int> before = std::exchange(part.sides, side.of(seen));
    const auto isUnknown = [](int each) { return each == CutPart::Unknown; };
    if (before == part.sides || std::ranges::all_of(before, isUnknown))
        return;
    // A cutter moves from 4 to 6 while the click stays at 5 on what was its front side. The click
    // now hits the part behind it, the sides differ, and the search goes on among the rest for
    // parts in front. Each round takes at least one face, so it ends. If the number of cutters has
    // changed, no part can match and the click stays as it is.
    while (!rest.empty())
        if (const Crossing::Faces next = Crossing::takenFrom(rest, 0, joints); side.of(next) == before)
            alike.insert(alike.end(), next.begin(), next.end());
    if (alike.empty())
        return;
    // Several parts may lie on the same sides; the one nearest to the old click is meant.
    const TopoDS_Face nearest = alike[faceInSight(alike, part.sight)];
    // The place in the full list is needed because sightThrough must know all faces that could
    // stand before this one.
    const auto place =
        std::ranges::find_if(faces, [&](const TopoDS_Face& each) { return each.IsSame(nearest); });
    // The old sides are put back, as the new sight leads to a part that lies on them.
    part = {sightThrough(static_cast<std::size_t>(place - faces.begin()), faces), before};
}
} // namespace

static Crossing::Parts partedBy(const std::vector<SharedShape>& cutters, const Shape& sheet, CutPart& part)
{
    const std::vector<TopoDS_Shape> tools = bodiesOf(cutters);
    // The sheet goes last, behind the cutters. They keep a list of their own, whose order is that
    // of the sides in part.
    std::vector<TopoDS_Shape> bodies = tools;
    bodies.push_back(bodyOf(sheet));
    Crossing crossing(bodies);
    const TopTools_IndexedMapOfShape joints = crossing.jointsOf(bodies.back());
    // Has to come before partsOf, which reads the sight that may be replaced here.
    findAgain(part, crossing.facesOf(bodies.back()), SideOfCutters(tools, joints), joints);
    return crossing.partsOf(bodies.back(), part.sight);
}

TopoDS_Shape trimSheet(const Shape& sheet, const std::vector<SharedShape>& cutters, CutPart& part)
{
    // The part under the click is what goes; the others stay. Merging afterwards removes the edges
    // that cutters have drawn within the faces that stay.
    const Crossing::Faces left = partedBy(cutters, sheet, part).others;
    if (left.empty())
        throw Standard_DomainError("nothing cuts there");
    return merged(left);
}

namespace
{
// Where the radius leaves nothing of a face, it is gone.
std::vector<TopoDS_Shape> facesAfter(BRepFilletAPI_MakeFillet& maker, const std::vector<TopoDS_Face>& faces)
{
    std::vector<TopoDS_Shape> now;
    for (const TopoDS_Face& face : faces) {
        const TopTools_ListOfShape& changed = maker.Modified(face);
        if (changed.IsEmpty() && !maker.IsDeleted(face))
            now.push_back(face);
        now.insert(now.end(), changed.begin(), changed.end());
    }
    return now;
}
} // namespace

namespace
{
// The rest is filled when just a lengthened neighbour parts the sheet. It takes no part in the
// rounding and is sewn on again afterwards.
struct Halves {
    SharedShape seen; // that the user clicks on
    std::vector<TopoDS_Shape> rest;
};
} // namespace

// Where the other one ends within the sheet and doesn't part it, the fillet could come on either side.
static Halves halvesOf(const SharedShape& sheet, const SharedShape& other, CutPart& part)
{
    // If the other sheet parts this one as it is, the crossing in filletSheets makes the same cut,
    // so the sheet can stay whole here.
    if (!partedBy({other}, *sheet, part).others.empty())
        return {sheet, {}};
    // The diagonal of the sheet's box: about 50 for a flat sheet of 30 by 40. From an end within
    // the sheet, a straight way of that length leads past its border.
    const double reach = (sheet->box().maxPoint() - sheet->box().minPoint()).length();
    const Crossing::Parts parts = partedBy({longerSheet(other, reach)}, *sheet, part);
    return parts.others.empty()
               ? Halves{sheet, {}}
               : Halves{shapeOf(sewn(parts.seen)).shape, {parts.others.begin(), parts.others.end()}};
}

FilletedSheets filletSheets(const SeenSheet& first, const SeenSheet& second, double radius)
{
    // Each sheet has the other as its single cutter, hence one side each.
    CutPart partOfFirst{first.sight, {first.side}}, partOfSecond{second.sight, {second.side}};
    // halvesOf may also move the sight in these parts, so both calls have to be done before the
    // sights are used to take the parts of the crossing.
    const Halves firstHalves = halvesOf(first.shape, second.shape, partOfFirst),
                 secondHalves = halvesOf(second.shape, first.shape, partOfSecond);
    const std::vector<TopoDS_Shape> bodies = bodiesOf({firstHalves.seen, secondHalves.seen});
    Crossing crossing(bodies);
    const std::vector<TopoDS_Face> one = crossing.partsOf(bodies[0], partOfFirst.sight).seen,
                                   other = crossing.partsOf(bodies[1], partOfSecond.sight).seen;
    TopoDS_Shell shell;
    const BRep_Builder builder;
    builder.MakeShell(shell);
    // The corner consists of edges that faces of both sheets have in common. The crossing has made
    // them the same shapes, so the map finds them.
    TopTools_IndexedMapOfShape edgesOfOne, corner;
    for (const TopoDS_Face& face : one) {
        builder.Add(shell, face);
        TopExp::MapShapes(face, TopAbs_EDGE, edgesOfOne);
    }
    for (const TopoDS_Face& face : other) {
        builder.Add(shell, face);
        for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
            if (edgesOfOne.Contains(edge.Current()))
                corner.Add(edge.Current());
    }
    ShapeFix_Shell turning;
    // The two sheets may face opposite ways, while the fillet needs a shell whose faces agree on
    // their front.
    turning.FixFaceOrientation(shell);
    BRepFilletAPI_MakeFillet maker(turning.Shell());
    for (int i = 1; i <= corner.Extent(); ++i)
        maker.Add(radius, TopoDS::Edge(corner(i)));
    maker.Build();
    if (corner.IsEmpty() || !maker.IsDone())
        throw Standard_DomainError("no result");
    std::vector<TopoDS_Shape> round;
    for (int i = 1; i <= corner.Extent(); ++i)
        for (const TopoDS_Shape& face : maker.Generated(corner(i)))
            round.push_back(face);
    // Sews what the fillet left of the clicked faces to the half that was set aside. Faces that
    // the crossing cut off beyond the corner are not among them, so the fillet trims the sheets as
    // well.
    const auto whole = [&](const std::vector<TopoDS_Face>& faces, const Halves& halves) {
        std::vector<TopoDS_Shape> now = facesAfter(maker, faces);
        now.insert(now.end(), halves.rest.begin(), halves.rest.end());
        return shapeOf(sewn(now)).shape;
    };
    return {shapeOf(sewn(round)).shape, whole(one, firstHalves), whole(other, secondHalves), partOfFirst,
            partOfSecond};
}

// --- Without trims ---

namespace
{
bool hasEdgeOf(const TopoDS_Shape& loop, const TopTools_IndexedMapOfShape& edges)
{
    for (TopExp_Explorer edge(loop, TopAbs_EDGE); edge.More(); edge.Next())
        if (edges.Contains(edge.Current()))
            return true;
    return false;
}

// Planes and the like have no border of their own: there the outline stays.
TopoDS_Face wholeFace(const TopoDS_Face& face, const TopTools_IndexedMapOfShape& edges)
{
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    const TopoDS_Wire outline = BRepTools::OuterWire(face);
    // One chosen edge is enough to give up the outline, but just where the surface ends by itself.
    // On a plane, choosing an outline edge changes nothing.
    const bool isWhole = hasEdgeOf(outline, edges) && surface->IsKind(STANDARD_TYPE(Geom_BoundedSurface));
    bool isChanged = isWhole;
    // Wires are read from the forward face, so that their direction fits the surface. The face's
    // own orientation is put back at the end.
    const TopoDS_Face forward = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
    BRepBuilderAPI_MakeFace maker = isWhole ? BRepBuilderAPI_MakeFace(surface, tolerance)
                                            : BRepBuilderAPI_MakeFace(surface, BRepTools::OuterWire(forward));
    // A hole goes as a whole if one of its edges is chosen, otherwise it is cut again. With two
    // holes in a plane and an edge of one chosen, the outline and the other hole stay.
    for (TopExp_Explorer loop(forward, TopAbs_WIRE); loop.More(); loop.Next()) {
        if (loop.Current().IsSame(outline))
            continue;
        if (hasEdgeOf(loop.Current(), edges))
            isChanged = true;
        else
            maker.Add(TopoDS::Wire(loop.Current()));
    }
    // The very same face is returned when nothing changed; untrimSheet tells by this whether there
    // was anything to do.
    return isChanged ? TopoDS::Face(maker.Face().Oriented(face.Orientation())) : face;
}
} // namespace

TopoDS_Shape untrimSheet(const Shape& sheet, const std::vector<int>& edges)
{
    const TopoDS_Shape body = bodyOf(sheet);
    TopTools_IndexedMapOfShape chosen;
    for (const int edge : edges)
        chosen.Add(edgeAt(sheet, edge));
    // No edges given means all of them.
    if (edges.empty())
        TopExp::MapShapes(body, TopAbs_EDGE, chosen);
    BRepTools_ReShape change;
    bool isChanged = false;
    for (const TopoDS_Face& face : facesOf(body)) {
        const TopoDS_Face whole = wholeFace(face, chosen);
        if (whole.IsSame(face))
            continue;
        // This just notes the exchange; the body is rebuilt in Apply, with the other faces kept.
        change.Replace(face, whole);
        isChanged = true;
    }
    if (!isChanged)
        throw Standard_DomainError("nothing was trimmed");
    return change.Apply(body);
}

// --- Longer ones ---

namespace
{
TopoDS_Shape flatFace(const gp_Pnt& a, const gp_Pnt& b, const gp_Pnt& c, const gp_Pnt& d)
{
    BRepBuilderAPI_MakePolygon outline(a, b, c, d, true);
    return BRepBuilderAPI_MakeFace(outline.Wire(), true).Face();
}

bool isFlat(const FaceBorder& border)
{
    return BRepAdaptor_Surface(border.face()).GetType() == GeomAbs_Plane;
}

bool isStraight(const FaceBorder& border)
{
    return BRepAdaptor_Curve(border.edge()).GetType() == GeomAbs_Line;
}

// What the strips at two edges of a flat face leave open where they meet. Null: nothing.
TopoDS_Shape cornerBetween(const FaceBorder& one, const FaceBorder& other, double length)
{
    if (!one.face().IsSame(other.face()) || !isFlat(one) || !isStraight(one) || !isStraight(other))
        return {};
    for (const double end : {0., 1.})
        for (const double start : {0., 1.}) {
            const FaceBorder::Place here = one.at(end), next = other.at(start);
            // Tells where the second edge leads from the common corner. Negative: back beside the
            // face, so the strips spread and leave a gap. Positive: out over the first strip, as
            // in the inner corner of an L. Near zero: the edges are in line and nothing is open.
            const double turn = gp_Vec(next.point, other.at(1 - start).point).Dot(here.outwards);
            if (here.point.Distance(next.point) > tolerance || std::abs(turn) < tolerance)
                continue;
            if (turn > 0)
                throw Standard_DomainError("the strips would lie over each other");
            // The tip lies at the full length beyond both edges. For a square corner and length 10
            // the sum is (1, 1) with square 2, so the factor is 10 and the tip lies at (10, 10).
            // At sharper corners the sum is shorter and the tip moves farther out.
            const gp_Vec across = here.outwards + next.outwards;
            return flatFace(here.point, here.point.Translated(here.outwards * length),
                            here.point.Translated(across * (2 * length / across.SquareMagnitude())),
                            here.point.Translated(next.outwards * length));
        }
    return {};
}

// Straight on from the edge.
TopoDS_Shape straightStrip(const FaceBorder& border, double length)
{
    constexpr int steps = 24;
    const auto moved = [&](double share) {
        const FaceBorder::Place place = border.at(share);
        return place.point.Translated(place.outwards * length);
    };
    const FaceBorder::Place start = border.at(0), end = border.at(1);
    // Four corners are enough while the direction stays the same along a straight edge. Otherwise
    // the strip is ruled between the edge and a line through 25 moved points.
    if (isStraight(border) && start.outwards.IsParallel(end.outwards, tolerance))
        return flatFace(start.point, end.point, moved(1), moved(0));
    double first = 0, last = 0;
    BRep_Tool::Range(border.edge(), first, last);
    std::vector<gp_Pnt> points;
    for (int i = 0; i <= steps; ++i)
        points.push_back(moved(double(i) / steps));
    return BRepFill::Face(TopoDS::Edge(border.edge().Oriented(TopAbs_FORWARD)),
                          BRepBuilderAPI_MakeEdge(lineThrough(points, first, last)));
}

// On along the surface, if the edge runs along one of its parameters. Null: it doesn't.
TopoDS_Shape bentStrip(const FaceBorder& border, double length)
{
    constexpr double same = 1e-7;
    const gp_Pnt2d start = border.flatAt(0), middle = border.flatAt(0.5), end = border.flatAt(1);
    const auto isAt = [&](double a, double b, double c) { return std::abs(a - b) + std::abs(a - c) < same; };
    // The same U at both ends and the middle means that the edge runs along V, so the strip leaves
    // in U.
    const bool leavesInU = isAt(start.X(), middle.X(), end.X());
    if (!leavesInU && !isAt(start.Y(), middle.Y(), end.Y()))
        return {};
    double low[2], high[2]; // of the face, in both parameters
    BRepTools::UVBounds(border.face(), low[0], high[0], low[1], high[1]);
    const int way = leavesInU ? 0 : 1;
    const double from = leavesInU ? middle.X() : middle.Y();
    // The edge is taken to lie at the nearer end of the face's range: at U = 10 of 0 to 10 the way
    // on is upwards.
    const bool isForward = from > (low[way] + high[way]) / 2;

    Handle(Geom_Surface) surface = BRep_Tool::Surface(border.face());
    gp_Pnt point;
    gp_Vec steps[2];
    surface->D1(middle.X(), middle.Y(), point, steps[0], steps[1]);
    // Turns the length into a parameter by the speed of the surface at the middle of the edge.
    // Around a cylinder of radius 5, a length of 10 is 2 radians. Where the speed varies, the
    // strip's length is approximate.
    double to = from + (isForward ? 1 : -1) * length / steps[way].Magnitude();
    double least[2], most[2]; // of the surface
    surface->Bounds(least[0], most[0], least[1], most[1]);
    const bool isPeriodic = way == 0 ? surface->IsUPeriodic() : surface->IsVPeriodic();
    // A periodic surface has no end to run over. Others may stop short of the strip, so the face's
    // piece becomes a B-spline that is lengthened with a continuous tangent, and the strip then
    // reaches to its new end.
    if (!isPeriodic && (to < least[way] || to > most[way])) {
        Handle(Geom_BoundedSurface) longer = GeomConvert::SurfaceToBSplineSurface(
            new Geom_RectangularTrimmedSurface(surface, low[0], high[0], low[1], high[1]));
        GeomLib::ExtendSurfByLength(longer, length, 1, way == 0, isForward);
        surface = longer;
        surface->Bounds(least[0], most[0], least[1], most[1]);
        to = isForward ? most[way] : least[way];
    }
    const int across = 1 - way;
    // Sideways the strip is as wide as the edge, not as the face.
    low[across] = std::min(across == 0 ? start.X() : start.Y(), across == 0 ? end.X() : end.Y());
    high[across] = std::max(across == 0 ? start.X() : start.Y(), across == 0 ? end.X() : end.Y());
    low[way] = std::min(from, to);
    high[way] = std::max(from, to);
    return BRepBuilderAPI_MakeFace(surface, low[0], high[0], low[1], high[1], tolerance).Face();
}
} // namespace

std::vector<SharedShape> extendSheet(const Shape& sheet, const std::vector<int>& edges, const Extension& how)
{
    const TopoDS_Shape body = bodyOf(sheet);
    std::vector<FaceBorder> borders;
    std::vector<TopoDS_Shape> strips;
    for (const int number : edges) {
        const TopoDS_Edge edge = edgeAt(sheet, number);
        const FaceBorder border(edge, faceBeside(body, edge));
        // A null shape means that the surface can't be followed from this edge; then the strip
        // goes straight on.
        const TopoDS_Shape bent =
            how.isStraight || isFlat(border) ? TopoDS_Shape() : bentStrip(border, how.length);
        strips.push_back(bent.IsNull() ? straightStrip(border, how.length) : bent);
        // The new edge is compared with the earlier ones before it joins them, so each pair is
        // looked at once and no edge meets itself.
        for (const FaceBorder& other : borders)
            if (const TopoDS_Shape corner = cornerBetween(other, border, how.length); !corner.IsNull())
                strips.push_back(corner);
        borders.push_back(border);
    }
    if (how.merges)
        strips.push_back(body);
    const TopoDS_Shape all = merged(strips);
    // Strips that don't touch come out of the sewing as a compound, and each piece becomes a sheet
    // of its own. With merging, everything is handed back as one.
    if (how.merges || all.ShapeType() != TopAbs_COMPOUND)
        return {shapeOf(all).shape};
    std::vector<SharedShape> made;
    for (TopoDS_Iterator part(all); part.More(); part.Next())
        made.push_back(shapeOf(part.Value()).shape);
    return made;
}
} // namespace zr::kernel
