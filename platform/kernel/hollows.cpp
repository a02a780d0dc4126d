#include "kernel/hollows.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepClass_FaceClassifier.hxx>
#include <BRepOffsetAPI_MakeThickSolid.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <gp_Pln.hxx>
#include <IntTools_Context.hxx>
#include <Standard_DomainError.hxx>
#include <TopoDS_Face.hxx>
#include <TopTools_ListOfShape.hxx>

#include "kernel/booleans.h"
#include "kernel/face_removal.h"
#include "kernel/guarded.h"
#include "kernel/measures.h"
#include "kernel/new_places.h"
#include "kernel/offsets.h"
#include "kernel/points.h"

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

// Closed all round: what is inside is cut out, or the solid itself out of a larger one.
TopoDS_Shape withHollow(const TopoDS_Shape& body, double thickness)
{
    const TopoDS_Shape other = offsetShape(body, -thickness, tolerance, false);
    return thickness > 0 ? without(body, other) : without(other, body);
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
        return maker.IsDone() ? maker.Shape() : TopoDS_Shape();
    });
}

// Walls that are too thick turn inside out, and nobody says so.
bool isWall(const TopoDS_Shape& walls, const TopoDS_Shape& body, double thickness)
{
    const double before = roughVolumeOf(body), after = roughVolumeOf(walls);
    return after > 0 && (thickness < 0 || after < before) && isSound(walls);
}

// Null where the kernel finds no such wall.
TopoDS_Shape hollowAtOnce(const TopoDS_Shape& body, const Faces& openFaces, double thickness)
{
    const auto make = [&] {
        return openFaces.empty() ? withHollow(body, thickness) : openHollow(body, openFaces, thickness);
    };
    const TopoDS_Shape walls = guarded(make, TopoDS_Shape());
    return !walls.IsNull() && isWall(walls, body, thickness) ? walls : TopoDS_Shape();
}

// Those of outer edges for a wall inside the solid, of inner edges for one outside: from some thickness on
// its other side is sharp there.
Faces roundingsBelow(double radius, const Shape& solid, double thickness)
{
    const TopoDS_Shape body = bodyOf(solid);
    const TopAbs_State sharpAt = thickness > 0 ? TopAbs_OUT : TopAbs_IN;
    std::set<int> chosen;
    const std::vector<Rounding> roundings = roundingsOf(solid);
    for (const Rounding& each : roundings)
        if (!each.isCorner && each.radius < radius &&
            BRepClass3d_SolidClassifier(body, pointOf(each.sharp), tolerance).State() == sharpAt)
            chosen.insert(each.face);
    for (const Rounding& each : roundings)
        if (each.isCorner &&
            std::ranges::any_of(each.supports, [&](int support) { return chosen.contains(support); }))
            chosen.insert(each.face);
    return {chosen.begin(), chosen.end()};
}

// --- Where the kernel finds no such wall, or a wrong one ---

// From the faces of the room inside that lie under the open one, out through that. For a wall outside the
// solid from those that lie over it, down to it.
std::vector<TopoDS_Shape> openings(const TopoDS_Shape& room, const TopoDS_Face& open, const gp_Vec& way)
{
    constexpr double parallel = 1e-6;
    const gp_Pln plane = BRepAdaptor_Surface(open).Plane();
    std::vector<TopoDS_Shape> made;
    for (const TopoDS_Face& face : facesOf(room)) {
        const BRepAdaptor_Surface surface(face);
        gp_Pnt inside;
        gp_Pnt2d place;
        if (surface.GetType() != GeomAbs_Plane ||
            !surface.Plane().Axis().IsParallel(plane.Axis(), parallel) ||
            BOPTools_AlgoTools3D::PointInFace(face, inside, place, new IntTools_Context) != 0)
            continue;
        inside.Translate(way);
        if (plane.Distance(inside) < 10 * tolerance &&
            BRepClass_FaceClassifier(open, inside, tolerance).State() == TopAbs_IN)
            made.push_back(BRepPrimAPI_MakePrism(face, way).Shape());
    }
    return made;
}

TopoDS_Shape hollowInSteps(const SharedShape& solid, const Faces& openFaces, double thickness)
{
    const Faces roundings = roundingsBelow(std::abs(thickness) + tolerance, *solid, thickness);
    const ChangedSolid sharp =
        roundings.empty() ? ChangedSolid{solid, unchangedPieces(*solid)} : closedOver(solid, roundings);
    const TopoDS_Shape body = bodyOf(*solid), sharpBody = bodyOf(*sharp.shape);
    if (!roundings.empty()) {
        Faces open;
        for (const int face : openFaces)
            std::ranges::copy(sharp.pieces.at(at(face)), std::back_inserter(open));
        if (const TopoDS_Shape walls = hollowAtOnce(sharpBody, open, thickness); !walls.IsNull())
            return thickness > 0 ? without(body, without(sharpBody, walls)) : without(walls, body);
    }
    const TopoDS_Shape room = offsetShape(sharpBody, -thickness, tolerance, false);
    TopoDS_Shape walls = thickness > 0 ? without(body, room) : without(room, body);
    for (const int face : openFaces)
        for (const int piece : sharp.pieces.at(at(face))) {
            const TopoDS_Face open = facesOf(sharpBody).at(at(piece));
            if (BRepAdaptor_Surface(open).GetType() != GeomAbs_Plane)
                throw Standard_DomainError("a bent face stays open");
            const auto made = openings(room, open, outwardNormal(*sharp.shape, piece) * thickness);
            if (made.empty())
                throw Standard_DomainError("there is no room under it");
            for (const TopoDS_Shape& opening : made)
                walls = without(walls, opening);
        }
    return walls;
}
} // namespace

TopoDS_Shape hollow(const SharedShape& solid, const Faces& openFaces, double thickness)
{
    const TopoDS_Shape body = bodyOf(*solid);
    // The kernel turns roundings inside out that are smaller than the wall, and takes the result for sound.
    if (roundingsBelow(std::abs(thickness) - tolerance, *solid, thickness).empty())
        if (const TopoDS_Shape walls = hollowAtOnce(body, openFaces, thickness); !walls.IsNull())
            return walls;
    const TopoDS_Shape walls = hollowInSteps(solid, openFaces, thickness);
    if (!isWall(walls, body, thickness))
        throw Standard_DomainError("no room inside");
    return walls;
}
} // namespace zr::kernel
