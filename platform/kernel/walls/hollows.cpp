#include "kernel/walls/hollows.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <numeric>
#include <set>

#include <BOPAlgo_BuilderSolid.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepOffsetAPI_MakeThickSolid.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS_Face.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/bodies/booleans.h"
#include "kernel/edits/face_changes.h"
#include "kernel/edits/face_removal.h"
#include "kernel/forms/together.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/checks.h"
#include "kernel/measures/measures.h"
#include "kernel/walls/offsets.h"
#include "kernel/walls/prisms.h"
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

std::vector<TopoDS_Face> facesAt(const Faces& numbers, const TopoDS_Shape& body)
{
    const std::vector<TopoDS_Face> all = facesOf(body);
    std::vector<TopoDS_Face> faces;
    std::ranges::transform(numbers, std::back_inserter(faces), [&](int face) { return all.at(at(face)); });
    return faces;
}

bool isPlainOrTurned(const TopoDS_Face& face)
{
    const GeomAbs_SurfaceType type = BRepAdaptor_Surface(face, false).GetType();
    return type <= GeomAbs_Torus || type == GeomAbs_SurfaceOfRevolution;
}

// Planes, cylinders and their like are moved one by one until they meet again, which is exact.
TopoDS_Shape movedSkin(const SharedShape& solid, double outwards)
{
    const TopoDS_Shape body = bodyOf(*solid);
    const auto faceByFace = [&] {
        Faces all(facesOf(body).size());
        std::iota(all.begin(), all.end(), 0);
        return bodyOf(*offsetFaces(solid, all, outwards));
    };
    TopoDS_Shape moved = guarded([&] { return movedPrism(body, outwards); }, TopoDS_Shape());
    if (moved.IsNull())
        moved = std::ranges::all_of(facesOf(body), isPlainOrTurned)
                    ? faceByFace()
                    : offsetShape(body, outwards, tolerance, false);
    if (!isSound(moved) || !isMovedSkin(moved, body, outwards))
        throw Standard_DomainError("no such skin");
    return moved;
}

// What is inside is cut out, or the solid itself out of a larger one.
TopoDS_Shape wallsBetween(const TopoDS_Shape& body, const TopoDS_Shape& other, double thickness)
{
    return thickness > 0 ? combined(Combination::Subtract, body, other)
                         : combined(Combination::Subtract, other, body);
}

// Where nothing is open no side of the wall touches the other: together they are its skin.
TopoDS_Shape wallAllRound(const TopoDS_Shape& outside, const TopoDS_Shape& inside)
{
    TopTools_ListOfShape skin;
    for (const TopoDS_Face& face : facesOf(outside))
        skin.Append(face);
    for (const TopoDS_Face& face : facesOf(inside))
        skin.Append(face.Reversed());
    BOPAlgo_BuilderSolid wall;
    wall.SetShapes(skin);
    wall.Perform();
    return together(std::vector<TopoDS_Shape>(wall.Areas().begin(), wall.Areas().end()));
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

TopoDS_Shape hollowAtOnce(const SharedShape& solid, const Faces& openFaces, double thickness)
{
    const TopoDS_Shape body = bodyOf(*solid);
    if (openFaces.empty()) {
        const TopoDS_Shape other = movedSkin(solid, -thickness);
        return thickness > 0 ? wallAllRound(body, other) : wallAllRound(other, body);
    }
    TopTools_ListOfShape open;
    for (const TopoDS_Face& face : facesAt(openFaces, body))
        open.Append(face);
    return movedApart([&](GeomAbs_JoinType join) {
        BRepOffsetAPI_MakeThickSolid maker;
        maker.MakeThickSolidByJoin(body, open, -thickness, tolerance, BRepOffset_Skin, false, false, join);
        const bool isSharp =
            maker.IsDone() && facesOf(maker.Shape()).size() <= facesOfSharpWall(body, openFaces);
        return isSharp && isSound(maker.Shape()) ? maker.Shape() : TopoDS_Shape();
    });
}

// Those of outer edges for a wall inside the solid, of inner edges for one outside: from some thickness on
// its other side is sharp there.
Faces roundingsUpTo(double radius, const Shape& solid, double thickness)
{
    std::set<int> chosen;
    const std::vector<Rounding> roundings = roundingsOf(solid);
    for (const Rounding& each : roundings)
        if (!each.isCorner && each.radius <= radius && each.isInner == (thickness < 0))
            chosen.insert(each.face);
    for (const Rounding& each : roundings)
        if (each.isCorner &&
            std::ranges::any_of(each.supports, [&](int support) { return chosen.contains(support); }))
            chosen.insert(each.face);
    return {chosen.begin(), chosen.end()};
}

// The open faces are moved first, so that the room inside ends where they were.
TopoDS_Shape hollowInSteps(const SharedShape& solid, const Faces& roundings, const Faces& openFaces,
                           double thickness)
{
    if (roundings.empty() && openFaces.empty())
        return {}; // that was tried at once
    const ChangedSolid sharp =
        roundings.empty() ? ChangedSolid{solid, unchangedPieces(*solid)} : closedOver(solid, roundings);
    Faces open;
    for (const int face : openFaces)
        std::ranges::copy(sharp.pieces.at(at(face)), std::back_inserter(open));
    const SharedShape moved = open.empty() ? sharp.shape : offsetFaces(sharp.shape, open, thickness);
    return wallsBetween(bodyOf(*solid), movedSkin(moved, -thickness), thickness);
}

// What has no place for a room may be handed back as it was.
bool isSmaller(const TopoDS_Shape& walls, const TopoDS_Shape& body)
{
    constexpr double little = 1e-6;
    return roughVolumeOf(walls) < (1 - little) * roughVolumeOf(body);
}

// Walls that are too thick turn inside out, and nobody says so.
bool isHollow(const TopoDS_Shape& walls, const TopoDS_Shape& body, const Faces& openFaces, double thickness)
{
    const Faces closed = facesBeside(openFaces, body);
    return (thickness < 0 || isSmaller(walls, body)) && isWall(walls, thickness) && isSound(walls) &&
           liesBehindFaces(walls, body, openFaces, thickness) && areOpen(openFaces, walls, body, thickness) &&
           !isThinner(walls, facesAt(closed, body), facesAt(openFaces, body), thickness) &&
           !isThickerBehind(closed, walls, body, thickness) &&
           (thickness > 0 ? !hasPartitions(walls, body, openFaces, thickness)
                          : isWholeAtRims(walls, body, openFaces, thickness));
}
} // namespace

TopoDS_Shape hollow(const SharedShape& solid, const Faces& openFaces, double thickness)
{
    const TopoDS_Shape body = bodyOf(*solid);
    const auto turned = [&] { return hollowTurned(body, {openFaces.begin(), openFaces.end()}, thickness); };
    // The kernel turns roundings inside out that are smaller than the wall.
    const Faces roundings = roundingsUpTo(std::abs(thickness) + tolerance, *solid, thickness);
    const auto atOnce = [&] {
        return roundings.empty() ? hollowAtOnce(solid, openFaces, thickness) : TopoDS_Shape();
    };
    const auto inSteps = [&] { return hollowInSteps(solid, roundings, openFaces, thickness); };
    for (const std::function<TopoDS_Shape()>& make :
         {std::function<TopoDS_Shape()>(turned), std::function<TopoDS_Shape()>(atOnce),
          std::function<TopoDS_Shape()>(inSteps)}) {
        const TopoDS_Shape walls = guarded(make, TopoDS_Shape());
        if (!walls.IsNull() && isHollow(walls, body, openFaces, thickness))
            return walls;
    }
    throw Standard_DomainError("no such wall");
}
} // namespace zr::kernel
