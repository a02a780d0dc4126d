/*
 * Moves, offsets and tilts faces, or moves edges, of a numbered solid. A rule gives each face its
 * new surface, and for faces several ways of applying it are tried in turn until one holds: the
 * same faces on new surfaces, prisms along the normals, a solid without the faces that get used
 * up, or the faces as a feature taken off and put back. A ChangedSolid carries, beside the shape,
 * which faces the old ones became, so that one step can follow on another. Ways that fail throw,
 * and firstOf goes on to the next.
 */
#include "kernel/edits/face_changes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>
#include <set>

#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepOffset_MakeOffset.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <Geom_Plane.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/edits/face_removal.h"
#include "kernel/edits/features.h"
#include "kernel/edits/followed_faces.h"
#include "kernel/edits/marked_fields.h"
#include "kernel/edits/new_places.h"
#include "kernel/edits/reshaping.h"
#include "kernel/edits/roundings.h"
#include "kernel/edits/used_up.h"
#include "kernel/forms/forms.h"
#include "kernel/forms/points.h"
#include "kernel/forms/surface_field.h"
#include "kernel/forms/turned_seams.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"
#include "kernel/measures/reshaped_parts.h"

namespace zr::kernel
{
namespace
{
using Faces = std::vector<int>;

std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

// --- With the same faces and edges ---

// The faces themselves, too. The body has the numbers of the shape.
std::vector<TopoDS_Face> facesBeside(const Shape& shape, const TopoDS_Shape& body, const Faces& faces)
{
    // Faces that share an edge with one of the given; touching in a corner isn't enough.
    std::set<int> edges;
    for (const int face : faces)
        for (const int edge : shape.edgesOf(face))
            edges.insert(edge);
    const std::vector<TopoDS_Face> all = facesOf(body);
    std::vector<TopoDS_Face> beside;
    for (int face = 0; face < std::ssize(all); ++face)
        if (std::ranges::any_of(shape.edgesOf(face), [&](int edge) { return edges.contains(edge); }))
            beside.push_back(all[at(face)]);
    return beside;
}

// Works out all new surfaces from the old solid, then rebuilds it once, so faces that move
// together meet each other where both have gone. Neither faces nor numbers change, so each face is
// its own only piece.
template <class NewSurface>
ChangedSolid withNewSurfaces(const SharedShape& bare, const Faces& faces, const NewSurface& newSurface)
{
    NewSurfaces surfaces;
    for (const int face : faces)
        surfaces[face] = newSurface(*bare, face);
    const Shape made(reshaped(*bare, surfaces));
    if (isSoundWhereChanged(*bare, made))
        made.setProven();
    const NumberedBody parts = guarded([&] { return newNumberedBodyOf(made); }, {});
    const TopoDS_Shape& body = parts.body;
    // Asked before the general check, so that a radius that is used up is given as the reason
    // rather than faces that miss.
    if (!body.IsNull() && std::ranges::any_of(facesOf(body), passesAxis))
        throw Refusal(Zorv::eNoRadiusLeft);
    if (made.isProven())
        takeAsSound(body);
    // The build was guarded: a failure shows as a null body. Only the changed faces and their
    // neighbours are searched for piercing.
    if (body.IsNull() || isPierced(body, facesBeside(*bare, body, faces)))
        throw Refusal(Zorv::eFacesMiss);
    // After the checks above, so that a refused try tells the journal nothing here.
    Journal::tell(keptBodyOf(*bare).parts(), parts);
    return {solidOf(body), unchangedPieces(*bare)};
}

// --- With others: faces run into holes, holes out of the side ---

bool isFlatFace(const Shape& solid, int face)
{
    return !Handle(Geom_Plane)::DownCast(surfaceOfFace(solid, face)).IsNull();
}

// What stands round the faces goes on straight beside them.
bool haveUprightSides(const Shape& solid, const Faces& faces, const gp_Vec& way)
{
    std::set<int> edges;
    for (const int face : faces)
        for (const int edge : solid.edgesOf(face))
            edges.insert(edge);
    for (int other = 0; other < std::ssize(solid.tables().faces); ++other)
        for (const int edge : solid.edgesOf(other)) {
            if (std::ranges::find(faces, other) != faces.end() || !edges.contains(edge))
                continue;
            const SurfaceField side(surfaceOfFace(solid, other));
            const ShapeTables::Edge& row = solid.tables().edges[at(edge)];
            const Handle(Geom_Curve) curve = curveOf(solid.tables().curves[at(row.curve)]);
            // Three places on the edge, moved, still have to lie on the neighbour's surface. Over
            // a box they do; if the side leans by 0.1 and the way is 5, they are off by 5 *
            // sin(0.1), about 0.5.
            for (const double share : {0.1, 0.4, 0.8}) {
                const gp_Pnt place = curve->Value(row.first + (row.last - row.first) * share).Translated(way);
                if (std::fabs(side.at(place).distance) > 1e-6)
                    return false;
            }
        }
    return true;
}

// Flat faces alone, each along its normal.
ChangedSolid pulled(const SharedShape& bare, const Faces& faces, double distance)
{
    ChangedSolid now{bare, unchangedPieces(*bare)};
    for (const int given : faces) {
        // A step may renumber or split faces, so the given number is looked up in the pieces; one
        // that is split or gone is refused.
        const Faces pieces = now.pieces[at(given)];
        if (pieces.size() != 1 || !isFlatFace(*now.shape, pieces.front()))
            throw Refusal(Zorv::eFacesMiss);
        const gp_Vec way = outwardNormal(*now.shape, pieces.front()) * distance;
        if (!haveUprightSides(*now.shape, pieces, way))
            throw Refusal(Zorv::eFacesMiss);
        BRepPrimAPI_MakePrism prism(facesOf(bodyOf(*now.shape)).at(at(pieces.front())), way, true);
        const TopoDS_Shape last = prism.LastShape();
        const ChangedSolid next = combinedWithTool(distance > 0 ? Combination::Unite : Combination::Subtract,
                                                   now.shape, prism.Shape(), pieces.front(), last);
        // Pieces are chained from the first solid on: if 2 became 4 in the one step and 4 became 7
        // in the other, 2 is now 7.
        now = {next.shape, piecesOfPieces(now.pieces, next.pieces)};
    }
    return now;
}

// Puts the changed body into the solid that is left without the feature: a hole is cut out again,
// anything else united.
ChangedSolid withFeature(const Feature& feature, const TopoDS_Shape& body)
{
    const ChangedSolid now = combinedWithTool(feature.isHole ? Combination::Subtract : Combination::Unite,
                                              feature.plain.shape, body);
    return {now.shape, piecesOfPieces(feature.plain.pieces, now.pieces)};
}

// --- One way after the other ---

// The reason of the first one tells more.
template <class First, class... Others> ChangedSolid firstOf(const First& first, const Others&... others)
{
    if constexpr (sizeof...(others) == 0) {
        return first();
    } else {
        Zorv::ErrorStatus reason = Zorv::eNoSuchShape;
        try {
            return first();
        } catch (const Refusal& refusal) {
            reason = refusal.status();
        } catch (const Standard_Failure&) {
        }
        try {
            return firstOf(others...);
        } catch (const Refusal&) {
        } catch (const Standard_Failure&) {
        }
        // A later way's reason is dropped: if the first refuses with eFacesMiss and the second
        // with eNoRadiusLeft, eFacesMiss is thrown. The last way, standing alone, throws its own
        // to the level above. Exceptions of other kinds end the search at once.
        throw Refusal(reason);
    }
}

void needFaces(const Faces& faces)
{
    if (faces.empty())
        throw Refusal(Zorv::eRoundingGoesAlong);
}
} // namespace

static bool isShift(const gp_Trsf& way)
{
    // A vector isn't touched by the shift itself, so this asks whether any turn, scale or
    // mirroring is left: a scale of 2 makes DX (2, 0, 0) and fails.
    return std::ranges::all_of(std::array{gp::DX(), gp::DY(), gp::DZ()}, [&](const gp_Dir& axis) {
        return gp_Vec(axis).Transformed(way).IsEqual(gp_Vec(axis), 1e-12, 1e-12);
    });
}

// A flat face, squarely, with the chamfers and roundings round it.
static SharedShape stretched(const SharedShape& solid, int flatFace, double distance)
{
    const Faces all = stretchedWith(*solid, flatFace);
    // Just the face itself: nothing would go along, and the other ways do that already.
    if (all.size() < 2)
        throw Refusal(Zorv::eFacesMiss);
    const gp_Vec way = outwardNormal(*solid, flatFace) * distance;
    return withNewSurfaces(solid, all,
                           [&](const Shape& shape, int face) {
                               return Handle(Geom_Surface)::DownCast(
                                   surfaceOfFace(shape, face)->Translated(way));
                           })
        .shape;
}

// Chamfers that run on round corners go along however far it is; others only where there is no way without.
template <class Change>
static SharedShape changedOrStretched(const SharedShape& solid, int flatFace, double distance,
                                      const Change& change)
{
    const auto stretch = [&] {
        return guarded([&] { return stretched(solid, flatFace, distance); }, SharedShape());
    };
    const bool isFirst = hasChamfersRoundCorners(*solid, flatFace);
    if (const SharedShape made = isFirst ? stretch() : nullptr)
        return made;
    try {
        return change();
    } catch (const Refusal&) {
        // Not again if it was tried before. When it finds nothing either, the reason of the change
        // itself is thrown on.
        if (const SharedShape made = isFirst ? nullptr : stretch())
            return made;
        throw;
    }
}

SharedShape movedFaces(const SharedShape& solid, const Faces& given, const gp_Trsf& way)
{
    // Marked fields are raised by a height alone: a shift of (3, 0, 4) raises one that faces along
    // Z by 4. A turn or a bent field has no such height and is refused.
    if (!markedFieldsOf(*solid, given).empty())
        return withFieldsRaised(solid, given, [&](int field) {
            if (!isShift(way) || !isFlatFace(*solid, field))
                throw Refusal(Zorv::ePartsCannotFollow);
            return gp_Vec(way.TranslationPart()).Dot(outwardNormal(*solid, field));
        });
    const bool isPlaneShifted = isShift(way) && given.size() == 1 && isFlatFace(*solid, given[0]);
    // For other changes it is null and the distance 0, so pulling, which needs a distance above 0,
    // isn't tried for them.
    const gp_Vec ahead = isPlaneShifted ? outwardNormal(*solid, given[0]) : gp_Vec();
    const double distance = gp_Vec(way.TranslationPart()).Dot(ahead);
    const auto newSurface = [&](const Shape& shape, int face) { // aside a plane stays what it is
        const Handle(Geom_Surface) surface = surfaceOfFace(shape, face);
        return Handle(Geom_Surface)::DownCast(isPlaneShifted ? surface->Translated(ahead * distance)
                                                             : surface->Transformed(way));
    };
    // changedWithoutUsedUp is given this very change along with the surfaces, so that the same
    // ways can be tried again on a solid with fewer faces. It is captured by reference and has to
    // live until the last call is done.
    const BareChange moved = [&](const SharedShape& bare, const Faces& faces) {
        const auto asTheyAre = [&] { return withNewSurfaces(bare, faces, newSurface); };
        const auto asFeature = [&] {
            const Feature feature = featureOf(bare, faces);
            return withFeature(feature, BRepBuilderAPI_Transform(bodyOf(*feature.body), way, true).Shape());
        };
        const auto withoutUsedUp = [&] { return changedWithoutUsedUp(bare, faces, newSurface, moved); };
        needFaces(faces);
        if (distance > 0) // what is lower than the face then becomes a recess
            return firstOf(
                asTheyAre, [&] { return pulled(bare, faces, distance); }, withoutUsedUp, asFeature);
        return firstOf(asTheyAre, withoutUsedUp, asFeature);
    };
    const auto move = [&] { return changedUnderRoundings(solid, given, moved); };
    return isPlaneShifted ? changedOrStretched(solid, given[0], distance, move) : move();
}

// Through the moved edges, and where these are one line through the corner farthest from it. What lies
// between them leans along; the far side, which nobody has picked, stays.
static Handle(Geom_Surface) leaningPlane(const Shape& solid, int face, const Faces& edges, const gp_Trsf& way)
{
    const auto plane = Handle(Geom_Plane)::DownCast(surfaceOfFace(solid, face));
    std::set<int> picked, rest;
    for (const int edge : solid.edgesOf(face)) {
        // Every edge puts in both its corners, so those of a picked edge also come in through its
        // neighbours and are taken out of the rest below.
        const ShapeTables::Edge& row = solid.tables().edges[at(edge)];
        (std::ranges::find(edges, edge) == edges.end() ? rest : picked).insert({row.start, row.end});
    }
    std::vector<gp_Pnt> moved, others;
    for (const int corner : picked) {
        rest.erase(corner);
        moved.push_back(pointOf(solid.tables().vertices[at(corner)].point).Transformed(way));
    }
    for (const int corner : rest)
        others.push_back(pointOf(solid.tables().vertices[at(corner)].point));
    const gp_Vec line(moved.at(0), moved.at(1));
    const auto offLine = [&](const gp_Pnt& place) {
        // The cross product is the area of the parallelogram, over its base: the distance from the
        // line.
        return gp_Vec(moved[0], place).Crossed(line).Magnitude() / line.Magnitude();
    };
    const auto far = std::ranges::max_element(others, {}, offLine);
    gp_Pnt third = *std::ranges::max_element(moved, {}, offLine);
    if (offLine(third) < 1e-6 && far != others.end())
        third = *far;
    const gp_Vec normal = line.Crossed(gp_Vec(moved[0], third));
    const auto isInPlane = [&](const gp_Pnt& place) {
        return std::fabs(gp_Vec(moved[0], place).Dot(normal.Normalized())) < 1e-6;
    };
    constexpr int oneEdge = 2; // the corners of the far side alone
    // Lifting one side of a square by 1 leaves the far side, parallel to it, in the new plane. If
    // the side is lifted at one end only, the two far corners can't both lie in it, and it is
    // refused. The length of the normal is tested before isInPlane divides by it.
    if (plane.IsNull() || normal.Magnitude() < 1e-9 || !std::ranges::all_of(moved, isInPlane) ||
        (far != others.end() && !isInPlane(*far)) ||
        (std::ssize(others) <= oneEdge && !std::ranges::all_of(others, isInPlane)))
        throw Refusal(Zorv::ePartsCannotFollow);
    // Undoing isReversed gives the normal of the surface instead of the face's. The new plane
    // keeps to that side, or the face would be turned inside out.
    const gp_Vec before = outwardNormal(solid, face) * (solid.tables().faces[at(face)].isReversed ? -1 : 1);
    return new Geom_Plane(moved[0], gp_Dir(normal.Dot(before) < 0 ? -normal : normal));
}

// The faces with just these edges, where their sides go on as far as they are moved. Empty: there are none.
static Faces facesMovedWith(const Shape& solid, const Faces& edges, const gp_Trsf& way)
{
    const std::set<int> moved(edges.begin(), edges.end());
    std::set<int> round;
    Faces faces;
    for (int face = 0; face < std::ssize(solid.tables().faces); ++face) {
        Faces own = solid.edgesOf(face);
        std::erase_if(own, [&](int edge) { // which nobody sees
            return solid.isSeam(edge) || solid.tables().edges[at(edge)].curve < 0;
        });
        // A cylinder's side counts once both its circles are moved, its seam being left out. A
        // face without visible edges, such as a whole sphere, never counts.
        if (own.empty() || !std::ranges::all_of(own, [&](int edge) { return moved.contains(edge); }))
            continue;
        faces.push_back(face);
        round.insert(own.begin(), own.end());
    }
    // An edge that is moved but bounds none of these faces would be left behind, so all edges have
    // to be used up by them.
    const bool areWhole = isShift(way) && round == moved;
    return areWhole && haveUprightSides(solid, faces, way.TranslationPart()) ? faces : Faces();
}

SharedShape movedEdges(const SharedShape& solid, const Faces& edges, const gp_Trsf& way)
{
    const auto isStraight = [&](int edge) {
        return solid->tables().curves[at(solid->tables().edges[at(edge)].curve)].kind == Form::Line;
    };
    // Straight edges let the planes beside them lean. Any bent one means that whole faces have to
    // move instead, or the move is refused.
    if (!std::ranges::all_of(edges, isStraight)) {
        if (const Faces faces = facesMovedWith(*solid, edges, way); !faces.empty())
            return movedFaces(solid, faces, way);
        throw Refusal(Zorv::ePartsCannotFollow);
    }
    Faces beside;
    for (int face = 0; face < std::ssize(solid->tables().faces); ++face)
        if (std::ranges::any_of(solid->edgesOf(face),
                                [&](int edge) { return std::ranges::find(edges, edge) != edges.end(); }))
            beside.push_back(face);
    return withNewSurfaces(
               solid, beside,
               [&](const Shape& shape, int face) { return leaningPlane(shape, face, edges, way); })
        .shape;
}

// As the ends of a lemon.
static bool isTurnedToPoint(const TopoDS_Face& face)
{
    if (BRepAdaptor_Surface(face).GetType() != GeomAbs_SurfaceOfRevolution)
        return false;
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next())
        if (BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())))
            return true;
    return false;
}

// Also faces without a surface of their own for it, but only in solids whose other faces are plain.
static SharedShape offsetByKernel(const SharedShape& solid, const Faces& faces, double distance)
{
    BRepOffset_MakeOffset maker;
    // The offset of 0 holds for all faces; those set singly below are the ones that move.
    maker.Initialize(bodyOf(*solid), 0, 1e-6, BRepOffset_Skin, false, false, GeomAbs_Intersection);
    const std::vector<TopoDS_Face> all = facesOf(bodyOf(*solid));
    for (const int face : faces) {
        if (isTurnedToPoint(all.at(at(face)))) // which the kernel doesn't survive
            throw Refusal(Zorv::eNoOffsetOfFace);
        maker.SetOffsetOnFace(all.at(at(face)), distance);
    }
    maker.MakeOffsetShape();
    if (!maker.IsDone() || isPierced(maker.Shape(), facesOf(maker.Shape())))
        throw Refusal(Zorv::eNoOffsetOfFace);
    return soundSolid(maker.Shape());
}

SharedShape offsetFaces(const SharedShape& solid, const Faces& given, double distance)
{
    if (!markedFieldsOf(*solid, given).empty())
        return withFieldsRaised(solid, given, [=](int) { return distance; });
    const std::vector<Rounding> roundings = roundingsOf(*solid);
    if (std::ranges::all_of(given, [&](int face) {
            return std::ranges::find(roundings, face, &Rounding::face) != roundings.end();
        }))
        return withRadii(solid, given, [&](const Rounding& rounding) { // outwards there is more material
            // Only the rounding itself is moved: a distance of 1 turns an outer radius of 3 into 2
            // and an inner one into 4.
            const double radius = rounding.radius + (rounding.isInner ? distance : -distance);
            if (radius < 1e-6)
                throw Refusal(Zorv::eNoRadiusLeft);
            return radius;
        });
    const auto newSurface = [&](const Shape& shape, int face) {
        return offsetSurface(shape, face, distance);
    };
    const BareChange offset = [&](const SharedShape& bare, const Faces& faces) {
        const auto asTheyAre = [&] { return withNewSurfaces(bare, faces, newSurface); };
        const auto asFeature = [&] {
            const Feature feature = featureOf(bare, faces);
            // A hole's body has its outside where the solid has its inside: to add 1 to the solid,
            // a hole of radius 5 is shrunk to 4.
            const double outwards = feature.isHole ? -distance : distance;
            const ChangedSolid grown =
                withNewSurfaces(feature.body, feature.faces, [&](const Shape& shape, int face) {
                    return offsetSurface(shape, face, outwards);
                });
            return withFeature(feature, bodyOf(*grown.shape));
        };
        const auto alongNormals = [&] { return pulled(bare, faces, distance); };
        const auto withoutUsedUp = [&] { return changedWithoutUsedUp(bare, faces, newSurface, offset); };
        const auto asFitted = [&] {
            return withNewSurfaces(bare, faces, [&](const Shape& shape, int face) {
                return fittedOffsetSurface(shape, face, distance);
            });
        };
        const auto byKernel = [&] {
            const SharedShape now = offsetByKernel(bare, faces, distance);
            // The pieces below say that each face kept its number, which can hold only if there
            // are as many as before.
            if (now->tables().faces.size() != bare->tables().faces.size())
                throw Refusal(Zorv::eNoOffsetOfFace);
            return ChangedSolid{now, unchangedPieces(*bare)};
        };
        try { // what is lower than the face then becomes a recess, and isn't used up
            return distance > 0 ? firstOf(asTheyAre, alongNormals, withoutUsedUp, asFeature)
                                : firstOf(asTheyAre, withoutUsedUp, asFeature, alongNormals);
        } catch (const Refusal& refusal) {
            // The reason is that of the first way. Only when it was eNoOffsetOfFace do the
            // kernel's own offset and then fitted surfaces get a try.
            if (refusal.status() != Zorv::eNoOffsetOfFace)
                throw;
            return firstOf(byKernel, asFitted);
        }
    };
    const auto isGiven = [&](int face) { return std::ranges::find(given, face) != given.end(); };
    const auto newRadius = [&](const Rounding& rounding) { // it keeps its middle where all round it moves
        if (!isGiven(rounding.face) || !std::ranges::all_of(rounding.supports, isGiven))
            return rounding.radius;
        // The other way round than for roundings moved alone: with the faces on both sides out by
        // 1 an outer radius of 3 becomes 4 about the same middle, an inner one 2. Where nothing is
        // left it is 0 instead of a refusal.
        const double radius = rounding.radius + (rounding.isInner ? -distance : distance);
        return radius < 1e-6 ? 0 : radius;
    };
    const auto move = [&] { return changedUnderRoundings(solid, given, offset, newRadius); };
    return given.size() == 1 && isFlatFace(*solid, given[0])
               ? changedOrStretched(solid, given[0], distance, move)
               : move();
}

SharedShape leaningFaces(const SharedShape& solid, const Faces& given, const gp_Pnt& base,
                         const gp_Dir& direction, double angle)
{
    if (!markedFieldsOf(*solid, given).empty())
        throw Refusal(Zorv::ePartsCannotFollow);
    const auto newSurface = [&](const Shape& shape, int face) {
        return leaningSurface(shape, face, base, direction, angle);
    };
    // Neither prisms nor features are tried here: the faces lean with all their neighbours kept,
    // or after the used up ones are gone.
    const BareChange leaning = [&](const SharedShape& bare, const Faces& faces) {
        needFaces(faces);
        return firstOf([&] { return withNewSurfaces(bare, faces, newSurface); },
                       [&] { return changedWithoutUsedUp(bare, faces, newSurface, leaning); });
    };
    return changedUnderRoundings(solid, given, leaning);
}
} // namespace zr::kernel
