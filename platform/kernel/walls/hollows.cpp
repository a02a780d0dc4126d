#include "kernel/walls/hollows.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <numeric>
#include <set>

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepOffsetAPI_MakeThickSolid.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <gp_Cylinder.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/edits/face_changes.h"
#include "kernel/edits/face_removal.h"
#include "kernel/edits/marked_fields.h"
#include "kernel/edits/reshaping.h"
#include "kernel/forms/turned_balls.h"
#include "kernel/guard/guarded.h"
#include "kernel/guard/patience.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"
#include "kernel/walls/bent_pipes.h"
#include "kernel/walls/domed_rooms.h"
#include "kernel/walls/fittings.h"
#include "kernel/walls/folded_skins.h"
#include "kernel/walls/hulls.h"
#include "kernel/walls/mitred_bars.h"
#include "kernel/walls/offsets.h"
#include "kernel/walls/pipes.h"
#include "kernel/walls/prisms.h"
#include "kernel/walls/reliefs.h"
#include "kernel/walls/stepped_walls.h"
#include "kernel/walls/turned_solids.h"

namespace zr::kernel
{
namespace
{
using Faces = std::vector<int>;

constexpr double tolerance = 1e-6;

std::size_t at(int number)
{
    return static_cast<std::size_t>(number);
}

TopoDS_Shape without(const TopoDS_Shape& body, const TopoDS_Shape& tool)
{
    const ShapeResult result = combine(Combination::Subtract, body, tool);
    if (!result.shape)
        throw Standard_DomainError("no result");
    return bodyOf(*result.shape);
}

// The reason of the first way tells more.
template <class First, class Then> TopoDS_Shape firstOf(const First& first, const Then& then)
{
    try {
        return first();
    } catch (...) {
        demandPatience();
        const TopoDS_Shape walls = then();
        return walls.IsNull() ? throw : walls;
    }
}

// It gapes, or has round edges where faces part, which others don't have.
bool isFlawed(const TopoDS_Shape& moved, std::size_t facesOfSharp, double distance)
{
    return gapes(moved, distance) || facesOf(moved).size() > facesOfSharp;
}

// Of an arc that would cross the axis if it were a whole circle, as barrels have them. The kernel gets lost
// in what it makes of them.
bool hasBulges(const TopoDS_Shape& body)
{
    return std::ranges::any_of(facesOf(body), [](const TopoDS_Face& face) {
        const BRepAdaptor_Surface surface(face, false);
        return surface.GetType() == GeomAbs_SurfaceOfRevolution &&
               surface.BasisCurve()->GetType() == GeomAbs_Circle;
    });
}

// Where the kernel finds no such skin, or a wrong one, each face is moved for itself.
TopoDS_Shape movedSkin(const SharedShape& solid, double outwards)
{
    const TopoDS_Shape body = bodyOf(*solid);
    const auto inPlane = [&] { return movedPrism(body, outwards); };
    const auto byKernel = [&] { return offsetShape(body, outwards, tolerance, false); };
    const auto faceByFace = [&] {
        if (!hasPlainFaces(body) && !hasBulges(body))
            throw Standard_DomainError("no such skin");
        Faces all(solid->tables().faces.size());
        std::iota(all.begin(), all.end(), 0);
        return bodyOf(*offsetFaces(solid, all, outwards));
    };
    if (hasBulges(body))
        if (const TopoDS_Shape moved = guarded(faceByFace, TopoDS_Shape());
            !moved.IsNull() && isMovedSkin(moved, body, outwards))
            return moved;
    for (const std::function<TopoDS_Shape()>& way : {std::function(inPlane), std::function(byKernel)})
        if (const TopoDS_Shape moved = guarded(way, TopoDS_Shape());
            !moved.IsNull() && isSound(moved) && isMovedSkin(moved, body, outwards))
            return unlessFlawed(moved, isFlawed(moved, facesOf(body).size(), outwards), faceByFace);
    return faceByFace();
}

// Closed all round: what is inside is cut out, or the solid itself out of a larger one.
TopoDS_Shape withHollow(const SharedShape& solid, double thickness)
{
    const TopoDS_Shape body = bodyOf(*solid), other = movedSkin(solid, -thickness);
    return thickness > 0 ? without(body, other) : without(other, body);
}

// Both sides of the wall, and a rim along each border of an opening.
std::size_t facesOfSharpWall(const TopoDS_Shape& body, const Faces& openFaces)
{
    const std::vector<TopoDS_Face> faces = facesOf(body);
    std::size_t count = 2 * (faces.size() - openFaces.size());
    for (const int open : openFaces)
        for (TopExp_Explorer border(faces.at(at(open)), TopAbs_WIRE); border.More(); border.Next())
            ++count;
    return count;
}

std::vector<TopoDS_Face> facesAt(const Faces& numbers, const TopoDS_Shape& body)
{
    const std::vector<TopoDS_Face> all = facesOf(body);
    std::vector<TopoDS_Face> faces;
    std::ranges::transform(numbers, std::back_inserter(faces), [&](int face) { return all.at(at(face)); });
    return faces;
}

// What has a room already may be handed back as it was: it had no place for another one.
bool isSmaller(const TopoDS_Shape& walls, const TopoDS_Shape& body)
{
    constexpr double little = 1e-6;
    const double before = roughVolumeOf(body), now = roughVolumeOf(walls);
    return now < before && (now < (1 - little) * before || facesOf(walls).size() != facesOf(body).size());
}

// Walls that are too thick turn inside out, and nobody says so. Outside they may fill a dent, inside a foot.
bool isHollow(const TopoDS_Shape& walls, const TopoDS_Shape& body, const Faces& openFaces, double thickness,
              const std::vector<TopoDS_Face>& ofFullParts = {})
{
    const Faces closed = facesBeside(openFaces, body);
    return (thickness < 0 || isSmaller(walls, body)) && isWall(walls, thickness) && isSound(walls) &&
           liesBehindFaces(walls, body, openFaces, thickness) && areOpen(openFaces, walls, body, thickness) &&
           !isThinner(walls, facesAt(closed, body), facesAt(openFaces, body), thickness) &&
           !isThickerBehind(closed, walls, body, thickness, ofFullParts) &&
           (thickness > 0 ? !hasPartitions(walls, body, openFaces, thickness)
                          : isWholeAtRims(walls, body, openFaces, thickness));
}

// Null: the way fails, or makes something else.
template <class Way>
TopoDS_Shape hollowBy(const Way& way, const TopoDS_Shape& body, const Faces& openFaces, double thickness)
{
    const TopoDS_Shape walls = guarded(way, TopoDS_Shape());
    return !walls.IsNull() && isHollow(walls, body, openFaces, thickness) ? walls : TopoDS_Shape();
}

// What the open ones have become.
Faces openPieces(const ChangedSolid& changed, const Faces& openFaces)
{
    Faces open;
    for (const int face : openFaces)
        std::ranges::copy(changed.pieces.at(at(face)), std::back_inserter(open));
    return open;
}

TopoDS_Shape openHollow(const TopoDS_Shape& body, const Faces& openFaces, double thickness)
{
    const std::vector<TopoDS_Face> faces = facesOf(body);
    TopTools_ListOfShape open;
    for (const int face : openFaces)
        open.Append(faces.at(at(face)));
    return movedApart([&](GeomAbs_JoinType join) {
        BRepOffsetAPI_MakeThickSolid maker;
        maker.MakeThickSolidByJoin(body, open, -thickness, tolerance, BRepOffset_Skin, false, false, join);
        const bool isRight = maker.IsDone() && isHollow(maker.Shape(), body, openFaces, thickness);
        return isRight ? maker.Shape() : TopoDS_Shape();
    });
}

// Null where the kernel finds no such wall.
TopoDS_Shape hollowAtOnce(const SharedShape& solid, const Faces& openFaces, double thickness)
{
    const auto make = [&] {
        return openFaces.empty() ? withHollow(solid, thickness)
                                 : openHollow(bodyOf(*solid), openFaces, thickness);
    };
    return hollowBy(make, bodyOf(*solid), openFaces, thickness);
}

// Those of outer edges for a wall inside the solid, of inner edges for one outside: from some thickness on
// its other side is sharp there.
Faces roundingsBelow(double radius, const Shape& solid, double thickness)
{
    std::set<int> chosen;
    const std::vector<Rounding> roundings = roundingsOf(solid);
    for (const Rounding& each : roundings)
        if (!each.isCorner && each.radius < radius && each.isInner == (thickness < 0))
            chosen.insert(each.face);
    for (const Rounding& each : roundings)
        if (each.isCorner &&
            std::ranges::any_of(each.supports, [&](int support) { return chosen.contains(support); }))
            chosen.insert(each.face);
    return {chosen.begin(), chosen.end()};
}

// Where the kernel finds no such wall, or a wrong one. The open faces are moved first, so that the room
// inside ends where they were.
TopoDS_Shape hollowInSteps(const SharedShape& solid, const Faces& openFaces, double thickness)
{
    const Faces roundings = roundingsBelow(std::abs(thickness) + tolerance, *solid, thickness);
    if (roundings.empty() && openFaces.empty())
        throw Standard_DomainError("that was tried at once");
    const ChangedSolid sharp =
        roundings.empty() ? ChangedSolid{solid, unchangedPieces(*solid)} : closedOver(solid, roundings);
    const Faces open = openPieces(sharp, openFaces);
    const SharedShape moved = open.empty() ? sharp.shape : offsetFaces(sharp.shape, open, thickness);
    const TopoDS_Shape body = bodyOf(*solid), room = movedSkin(moved, -thickness);
    return thickness > 0 ? without(body, room) : without(room, body);
}

TopoDS_Shape hollowAsItIs(const SharedShape& solid, const Faces& openFaces, double thickness);

// It touches nothing, which the kernel takes long to find out beside bent walls.
TopoDS_Shape withRoomInside(const TopoDS_Shape& body, const TopoDS_Shape& room)
{
    TopExp_Explorer outside(body, TopAbs_SHELL), inside(room, TopAbs_SHELL);
    BRepBuilderAPI_MakeSolid walls(TopoDS::Shell(outside.Current()));
    walls.Add(TopoDS::Shell(inside.Current().Reversed()));
    outside.Next();
    inside.Next();
    return outside.More() || inside.More() ? without(body, room) : TopoDS_Shape(walls.Solid());
}

TopoDS_Shape hollowUnderDome(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness)
{
    const TopoDS_Shape room = roomUnderDome(body, openFaces, thickness, [=](const TopoDS_Shape& column) {
        return hollowAsItIs(shapeOf(column).shape, {}, thickness);
    });
    if (room.IsNull())
        return room;
    return openFaces.empty() ? withRoomInside(body, room) : without(body, room);
}

TopoDS_Shape hollowAsItIs(const SharedShape& solid, const Faces& openFaces, double thickness)
{
    const TopoDS_Shape body = bodyOf(*solid);
    const std::set<int> open(openFaces.begin(), openFaces.end());
    const auto hollowedBy = [&](const auto& way) { return hollowBy(way, body, openFaces, thickness); };
    if (const TopoDS_Shape walls = hollowedBy([&] { return hollowFolded(body, open, thickness); });
        !walls.IsNull())
        return walls;
    if (hasBulges(body)) {
        const auto sideBySide = [&] {
            return openFaces.empty() ? withHollow(solid, thickness)
                                     : hollowInSteps(solid, openFaces, thickness);
        };
        if (const TopoDS_Shape walls = hollowedBy(sideBySide); !walls.IsNull())
            return walls;
    }
    for (const auto hollowBar : {hollowPipe, hollowBentPipe, hollowFitting})
        if (const TopoDS_Shape pipe = hollowedBy([&] { return hollowBar(body, open, thickness); });
            !pipe.IsNull())
            return pipe;
    const auto atMitre = [&] {
        return hollowAtMitre(body, open, thickness, [=](const TopoDS_Shape& piece) {
            return movedSkin(shapeOf(piece).shape, -thickness);
        });
    };
    if (const TopoDS_Shape walls = hollowedBy(atMitre); !walls.IsNull())
        return walls;
    if (thickness > 0)
        if (const TopoDS_Shape walls = hollowedBy([&] { return hollowUnderDome(body, open, thickness); });
            !walls.IsNull())
            return walls;
    const auto hollowedHull = [&] { return hollowedBy([&] { return hollowHull(body, open, thickness); }); };
    if (hasSplineFaces(body)) // the kernel takes long for it, mostly in vain
        if (const TopoDS_Shape walls = hollowedHull(); !walls.IsNull())
            return walls;
    const auto inSteps = [&] {
        const TopoDS_Shape walls = hollowInSteps(solid, openFaces, thickness);
        if (!isHollow(walls, body, openFaces, thickness))
            throw Standard_DomainError("no room inside");
        return walls;
    };
    const auto isFlawedWall = [&](const TopoDS_Shape& walls) {
        return isFlawed(walls, facesOfSharpWall(body, openFaces), thickness);
    };
    const auto roundPieces = [&] {
        const auto movedOut = [&](const TopoDS_Shape& piece) {
            return movedSkin(shapeOf(piece).shape, -thickness);
        };
        TopoDS_Shape best;
        for (const PartedBy kind : {PartedBy::OpenFaces, PartedBy::InnerCorners}) {
            if (!best.IsNull() && !isFlawedWall(best))
                break;
            const auto make = [&] { return wallRoundPieces(body, open, -thickness, kind, movedOut); };
            const TopoDS_Shape walls = hollowedBy(make);
            if (!walls.IsNull() &&
                (best.IsNull() || roughVolumeOf(walls) > roughVolumeOf(best))) // round edges leave less
                best = walls;
        }
        return best;
    };
    const auto piecewise = [&] { return thickness < 0 ? firstOf(inSteps, roundPieces) : inSteps(); };
    // The kernel turns roundings inside out that are smaller than the wall, and takes the result for sound.
    if (roundingsBelow(std::abs(thickness) - tolerance, *solid, thickness).empty())
        if (const TopoDS_Shape walls = hollowAtOnce(solid, openFaces, thickness); !walls.IsNull())
            return unlessFlawed(walls, isFlawedWall(walls), piecewise);
    if (!hasPlainFaces(body) && !hasSplineFaces(body))
        if (const TopoDS_Shape walls = hollowedHull(); !walls.IsNull())
            return walls;
    return piecewise();
}

TopoDS_Shape hollowAnyhow(const SharedShape& solid, const Faces& openFaces, double thickness)
{
    const TopoDS_Shape body = bodyOf(*solid), turned = withTurnedBalls(body);
    if (turned.IsSame(body))
        return hollowAsItIs(solid, openFaces, thickness);
    const TopoDS_Shape walls =
        guarded([&] { return hollowAsItIs(solid, openFaces, thickness); }, TopoDS_Shape());
    const SharedShape other = walls.IsNull() ? shapeOf(turned).shape : nullptr;
    return other ? hollowAsItIs(other, openFaces, thickness) : walls;
}

std::vector<TopoDS_Shape> piecesWithin(const TopoDS_Shape& body, const TopoDS_Shape& outOf)
{
    std::vector<TopoDS_Shape> pieces;
    const ShapeResult left = combine(Combination::Subtract, body, outOf);
    if (left.shape)
        for (TopExp_Explorer piece(bodyOf(*left.shape), TopAbs_SOLID); piece.More(); piece.Next())
            pieces.push_back(piece.Current());
    else if (left.status != Zorv::eNothingThere)
        throw Refusal(left.status);
    return pieces;
}

constexpr double downToRoom = 2.01; // from the foot of a part, in thicknesses, so that its room opens there

Faces feetOn(const TopoDS_Shape& ground, const TopoDS_Shape& part, double thickness)
{
    BRepClass3d_SolidClassifier below(ground);
    Faces feet;
    const std::vector<TopoDS_Face> faces = facesOf(part);
    for (int face = 0; face < std::ssize(faces); ++face) {
        const SkinPoint middle = middleOfFace(faces.at(at(face)));
        below.Perform(middle.point.Translated(middle.normal * (thickness / 2)), tolerance);
        if (below.State() == TopAbs_IN)
            feet.push_back(face);
    }
    return feet;
}

TopoDS_Shape roomFromBelow(const TopoDS_Shape& part, double thickness, const TopoDS_Shape& ground)
{
    const SharedShape longer =
        offsetFaces(shapeOf(part).shape, feetOn(ground, part, thickness), downToRoom * thickness);
    return movedSkin(longer, -thickness);
}

// Of a round boss at a side: that side, moved inwards, doesn't meet the boss' own any more. Null: it is too
// narrow, or isn't a prism.
TopoDS_Shape boreFromBelow(const TopoDS_Shape& part, double thickness, const TopoDS_Shape& ground)
{
    TopoDS_Shape longer = part;
    for (const TopoDS_Face& foot : facesAt(feetOn(ground, part, thickness), part))
        longer = combined(Combination::Unite, longer, bodyOnField(foot, downToRoom * thickness));
    return movedPrism(longer, -thickness);
}

// Null: none of the parts has room for one.
TopoDS_Shape withBores(const TopoDS_Shape& walls, const std::vector<TopoDS_Shape>& parts, double thickness,
                       const TopoDS_Shape& ground)
{
    TopoDS_Shape bored;
    for (const TopoDS_Shape& part : parts)
        if (const TopoDS_Shape bore =
                guarded([&] { return boreFromBelow(part, thickness, ground); }, TopoDS_Shape());
            !bore.IsNull())
            bored = without(bored.IsNull() ? walls : bored, bore);
    return bored;
}

// Those that lean or narrow take long, and are mostly hollowed with the whole solid.
enum class Parts { Upright, All };

// Null: it is too narrow for one, or the kernel finds none.
TopoDS_Shape roomInPart(const TopoDS_Shape& part, const TopoDS_Shape& ground,
                        const std::vector<TopoDS_Face>& openFaces, double thickness, Parts parts)
{
    const auto within = [&] { return roomInPrism(part, thickness, ground); };
    const auto across = [&] {
        const TopoDS_Shape room =
            roomAcross(part, thickness, combined(Combination::Unite, ground, part), openFaces);
        return room.IsNull() && parts == Parts::All ? roomFromBelow(part, thickness, ground) : room;
    };
    return guarded([&] { return firstOf(within, across); }, TopoDS_Shape());
}

// The solid is hollowed as if it had none. Then a wall grows round what is sunk in, and what stands out gets
// a room of its own where it is wide enough. Small parts may stay full.
TopoDS_Shape hollowUnderRelief(const SharedShape& solid, const Faces& relief, const Faces& openFaces,
                               double thickness, Parts parts)
{
    constexpr double little = 0.05, nothing = 1e-4;
    const TopoDS_Shape body = bodyOf(*solid);
    const ChangedSolid plain = closedOver(solid, relief);
    const TopoDS_Shape whole = bodyOf(*plain.shape);
    TopoDS_Shape walls = hollowAnyhow(plain.shape, openPieces(plain, openFaces), thickness);
    const double usual = roughVolumeOf(walls);
    std::vector<TopoDS_Shape> full;
    std::vector<TopoDS_Face> ofSmallOnes;
    const auto add = [&](const TopoDS_Shape& part) { walls = combined(Combination::Unite, walls, part); };
    for (const TopoDS_Shape& part : piecesWithin(body, whole)) {
        add(part);
        const double whenFull = roughVolumeOf(walls), own = roughVolumeOf(part);
        if (const TopoDS_Shape room = roomInPart(part, whole, facesAt(openFaces, body), thickness, parts);
            !room.IsNull())
            walls = without(walls, room);
        if (parts == Parts::Upright || whenFull - roughVolumeOf(walls) > nothing * own)
            continue;
        full.push_back(part);
        if (own < little * usual)
            std::ranges::copy(facesOf(part), std::back_inserter(ofSmallOnes));
    }
    const std::vector<TopoDS_Shape> dents = piecesWithin(whole, body);
    for (const TopoDS_Shape& dent : dents)
        add(movedSkin(shapeOf(dent).shape, thickness));
    if (!dents.empty())
        walls = combined(Combination::Intersect, walls, body);
    const TopoDS_Shape bored =
        guarded([&] { return withBores(walls, full, thickness, whole); }, TopoDS_Shape());
    if (!bored.IsNull() && isHollow(bored, body, openFaces, thickness, ofSmallOnes))
        return bored;
    if (!isHollow(walls, body, openFaces, thickness, ofSmallOnes))
        throw Standard_DomainError("no room inside");
    return walls;
}

// All closed faces but those in which the faces go on smoothly.
Faces sidesRound(const Faces& faces, const Faces& openFaces, const Shape& solid)
{
    const auto goesOnIn = [&](int face, int side) {
        const Faces edges = solid.edgesOf(side);
        return std::ranges::any_of(solid.edgesOf(face), [&](int edge) {
            return std::ranges::find(edges, edge) != edges.end() && isSmooth(solid, edge, face, side);
        });
    };
    Faces sides = facesBeside(openFaces, bodyOf(solid));
    std::erase_if(sides, [&](int side) {
        return std::ranges::any_of(faces, [&](int face) { return goesOnIn(face, side); });
    });
    return sides;
}

bool isFlat(const TopoDS_Face& face)
{
    return BRepAdaptor_Surface(face, false).GetType() == GeomAbs_Plane;
}

// Where the room ends behind a flat face. It also lies below the foot of what stands on that.
std::vector<TopoDS_Face> ceilingsBehind(const TopoDS_Face& face, const TopoDS_Shape& closedWalls,
                                        double thickness)
{
    const SkinPoint outside = middleOfFace(face);
    std::vector<TopoDS_Face> ceilings;
    std::ranges::copy_if(facesOf(closedWalls), std::back_inserter(ceilings), [&](const TopoDS_Face& each) {
        const SkinPoint inside = middleOfFace(each);
        return isFlat(face) && isFlat(each) && inside.normal.IsOpposite(outside.normal, tolerance) &&
               std::abs(gp_Vec(inside.point, outside.point).Dot(outside.normal) - thickness) < tolerance &&
               BRepExtrema_DistShapeShape(each, face).Value() < thickness + tolerance;
    });
    return ceilings;
}

bool hasEdge(const TopoDS_Face& face, const TopoDS_Edge& edge)
{
    for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next())
        if (each.Current().IsSame(edge))
            return true;
    return false;
}

// Where two flat sides make an inner corner, their walls meet before it. Null: they don't.
TopoDS_Shape wallAtInnerCorner(const TopoDS_Face& one, const TopoDS_Face& other, double thickness)
{
    const SkinPoint here = middleOfFace(one), there = middleOfFace(other);
    for (TopExp_Explorer each(one, TopAbs_EDGE); isFlat(one) && isFlat(other) && each.More(); each.Next()) {
        const TopoDS_Edge edge = TopoDS::Edge(each.Current());
        const BRepAdaptor_Curve curve(edge);
        if (curve.GetType() != GeomAbs_Line || !hasEdge(other, edge))
            continue;
        const gp_Pnt corner = curve.Value(curve.FirstParameter());
        if (gp_Vec(corner, there.point).Dot(here.normal) < tolerance)
            continue;
        const gp_Vec toMeeting =
            (here.normal + there.normal) * (-thickness / (1 + here.normal.Dot(there.normal)));
        BRepBuilderAPI_MakePolygon outline(corner, corner.Translated(here.normal * -thickness),
                                           corner.Translated(toMeeting),
                                           corner.Translated(there.normal * -thickness), true);
        return BRepPrimAPI_MakePrism(BRepBuilderAPI_MakeFace(outline.Wire()).Face(),
                                     gp_Vec(corner, curve.Value(curve.LastParameter())))
            .Shape();
    }
    return {};
}

// As they are outlined, straight through the wall, but not into that of a side.
TopoDS_Shape holesThrough(const std::vector<TopoDS_Face>& fields, const std::vector<TopoDS_Face>& sides,
                          double thickness)
{
    TopoDS_Shape holes;
    for (const TopoDS_Face& field : fields) {
        const TopoDS_Shape hole = bodyOnField(field, -thickness);
        holes = holes.IsNull() ? hole : combined(Combination::Unite, holes, hole);
    }
    for (const TopoDS_Face& side : sides)
        if (BRepExtrema_DistShapeShape(holes, side).Value() < thickness - tolerance)
            holes = without(holes, bodyOnField(side, -thickness));
    for (std::size_t i = 0; i < sides.size(); ++i)
        for (std::size_t other = i + 1; other < sides.size(); ++other)
            if (const TopoDS_Shape wall = wallAtInnerCorner(sides[i], sides[other], thickness);
                !wall.IsNull())
                holes = without(holes, wall);
    return holes;
}

TopoDS_Shape withHoles(const TopoDS_Shape& closedWalls, const TopoDS_Shape& holes, const TopoDS_Shape& body,
                       const Faces& openFaces, double thickness)
{
    const TopoDS_Shape walls = without(closedWalls, holes);
    if (!isHollow(walls, body, openFaces, thickness))
        throw Standard_DomainError("no room inside");
    return walls;
}

// Only parts of faces are open.
TopoDS_Shape hollowBesideFields(const SharedShape& solid, const Faces& fields, const Faces& openFaces,
                                double thickness)
{
    const ChangedSolid plain = closedOver(solid, fields);
    Faces wholeOnes = openFaces;
    std::erase_if(wholeOnes, [&](int face) { return std::ranges::count(fields, face) > 0; });
    const TopoDS_Shape body = bodyOf(*solid);
    const Faces sides = sidesRound(fields, openFaces, *solid);
    return withHoles(hollow(plain.shape, openPieces(plain, wholeOnes), thickness),
                     holesThrough(facesAt(fields, body), facesAt(sides, body), thickness), body, openFaces,
                     thickness);
}

// A face can't be moved out where roundings lead into it.
TopoDS_Shape hollowOpenedLater(const SharedShape& solid, const Faces& openFaces, double thickness)
{
    const TopoDS_Shape body = bodyOf(*solid), closed = hollow(solid, {}, thickness);
    const std::vector<TopoDS_Face> open = facesAt(openFaces, body);
    const std::vector<TopoDS_Face> sides = facesAt(sidesRound(openFaces, openFaces, *solid), body);
    const auto openedBy = [&](const std::vector<TopoDS_Face>& fields) {
        return withHoles(closed, holesThrough(fields, sides, thickness), body, openFaces, thickness);
    };
    const auto belowFeet = [&] {
        std::vector<TopoDS_Face> fields = open;
        for (const TopoDS_Face& face : open)
            std::ranges::copy(ceilingsBehind(face, closed, thickness), std::back_inserter(fields));
        return openedBy(fields);
    };
    return firstOf(belowFeet, [&] { return openedBy(open); });
}

// Round a bore a boss may be just two walls thick: both sides of the room would lie in one another, and the
// kernel gets lost there.
bool leavesTubesWithoutWidth(const TopoDS_Shape& body, double thickness)
{
    std::vector<gp_Cylinder> sides;
    for (const TopoDS_Face& face : facesOf(body))
        if (const BRepAdaptor_Surface surface(face, false); surface.GetType() == GeomAbs_Cylinder)
            sides.push_back(surface.Cylinder());
    return std::ranges::any_of(sides, [&](const gp_Cylinder& outer) {
        return std::ranges::any_of(sides, [&](const gp_Cylinder& inner) {
            return std::abs(outer.Radius() - inner.Radius() - 2 * thickness) < tolerance / 10 &&
                   outer.Axis().IsCoaxial(inner.Axis(), tolerance, tolerance);
        });
    });
}
} // namespace

TopoDS_Shape hollow(const SharedShape& solid, const Faces& openFaces, double given)
{
    constexpr double hair = 1e-7; // shuts a room without width
    const bool isThicker = given > 0 && !openFaces.empty() && leavesTubesWithoutWidth(bodyOf(*solid), given);
    const double thickness = isThicker ? given + hair : given;
    const auto underRelief = [&](const Faces& relief, Parts parts) {
        const auto make = [&] { return hollowUnderRelief(solid, relief, openFaces, thickness, parts); };
        const TopoDS_Shape walls = relief.empty() ? TopoDS_Shape() : guarded(make, TopoDS_Shape());
        demandPatience();
        return walls;
    };
    if (const Faces fields = markedFieldsOf(*solid, openFaces); !fields.empty())
        return hollowBesideFields(solid, fields, openFaces, thickness);
    const auto turnedAnew = [&] {
        return hollowTurned(bodyOf(*solid), {openFaces.begin(), openFaces.end()}, thickness);
    };
    if (const TopoDS_Shape walls = hollowBy(turnedAnew, bodyOf(*solid), openFaces, thickness);
        !walls.IsNull())
        return walls;
    if (thickness < 0)
        return hollowAnyhow(solid, openFaces, thickness);
    const Faces relief = reliefFacesOf(*solid);
    if (const TopoDS_Shape walls = underRelief(relief, Parts::Upright); !walls.IsNull())
        return walls;
    return firstOf(
        [&] { return hollowAnyhow(solid, openFaces, thickness); },
        [&] {
            if (const TopoDS_Shape walls = underRelief(relief, Parts::All); !walls.IsNull())
                return walls;
            for (const auto facesOfRelief : {dentFacesOf, lugFacesOf})
                if (const TopoDS_Shape walls = underRelief(facesOfRelief(solid), Parts::All); !walls.IsNull())
                    return walls;
            return openFaces.empty() ? TopoDS_Shape()
                                     : guarded([&] { return hollowOpenedLater(solid, openFaces, thickness); },
                                               TopoDS_Shape());
        });
}
} // namespace zr::kernel
