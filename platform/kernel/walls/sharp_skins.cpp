/*
 * Moves or thickens a skin with sharp edges by building the room that is left within it. hollowIn
 * shuts the skin's flat ends with lids, and roomWithin parts it at its sharpest edges, moves each
 * side and lets the kernel find the volumes between sides and lids. moveSharpSkin returns the skin
 * of that room without its ends; thickenSharpSkin hands both skins to wallsBetween. Whatever
 * doesn't give exactly one room throws.
 */
#include "kernel/walls/sharp_skins.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

#include <BOPAlgo_MakerVolume.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>

#include "kernel/forms/together.h"
#include "kernel/measures/measures.h"
#include "kernel/sheets/sheets.h"
#include "kernel/walls/moved_patches.h"
#include "kernel/walls/rooms.h"

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-5;

// Measures from the middle of the face alone, since its border may touch the shape although the
// face leads away from it.
double distanceTo(const TopoDS_Shape& shape, const TopoDS_Face& face)
{
    const TopoDS_Vertex middle = BRepBuilderAPI_MakeVertex(middleOfFace(face).point);
    return BRepExtrema_DistShapeShape(middle, shape).Value();
}

// Two cuts part a ring.
TopTools_IndexedMapOfShape sharpestEdges(const TopTools_IndexedDataMapOfShapeListOfShape& facesOfEdge)
{
    constexpr double sharp = 1; // radians
    struct Crease {
        double turn;
        TopoDS_Shape edge;
    };
    std::vector<Crease> creases;
    // The turn is the angle between the normals in the middle of the two faces, not along the
    // edge, so two edges between the same faces get the same value. Edges with one face, such as
    // free ones and seams, are left out.
    for (int i = 1; i <= facesOfEdge.Extent(); ++i)
        if (const TopTools_ListOfShape& faces = facesOfEdge(i); faces.Extent() == 2)
            creases.push_back({middleOfFace(TopoDS::Face(faces.First()))
                                   .normal.Angle(middleOfFace(TopoDS::Face(faces.Last())).normal),
                               facesOfEdge.FindKey(i)});
    std::ranges::sort(creases, std::greater(), &Crease::turn);
    TopTools_IndexedMapOfShape edges;
    // All edges above 1 radian are taken, and if there is only one, the next sharpest as well.
    // Turns of 2.8, 0.4 and 0.1 give the first two; 0.4 and 0.1 alone give none, and that throws.
    for (const Crease& crease : creases)
        if (crease.turn > sharp || edges.Extent() == 1)
            edges.Add(crease.edge);
    if (edges.IsEmpty())
        throw Standard_DomainError("nothing is sharp");
    return edges;
}

std::vector<TopoDS_Shape> sidesOf(const TopoDS_Shape& skin)
{
    TopTools_IndexedDataMapOfShapeListOfShape facesOfEdge;
    TopExp::MapShapesAndUniqueAncestors(skin, TopAbs_EDGE, TopAbs_FACE, facesOfEdge);
    const TopTools_IndexedMapOfShape cuts = sharpestEdges(facesOfEdge);
    std::vector<TopoDS_Face> left = facesOf(skin);
    std::vector<TopoDS_Shape> sides;
    while (!left.empty()) {
        std::vector<TopoDS_Face> side{left.back()};
        left.pop_back();
        // The side grows while it is walked through, hence the index. A face joins only if it was
        // still in the list of those left, so it ends up in one side only.
        for (std::size_t done = 0; done < side.size(); ++done)
            for (TopExp_Explorer edge(side[done], TopAbs_EDGE); edge.More(); edge.Next())
                for (const TopoDS_Shape& next : facesOfEdge.FindFromKey(edge.Current()))
                    if (!cuts.Contains(edge.Current()) &&
                        std::erase_if(left, [&](const TopoDS_Face& face) { return face.IsSame(next); }) > 0)
                        side.push_back(TopoDS::Face(next));
        sides.push_back(together(side));
    }
    return sides;
}

// The moved sides cross behind their corners, and shut in other places there, too.
TopoDS_Shape roomWithin(const TopoDS_Shape& skin, const std::vector<TopoDS_Shape>& lids, double distance)
{
    // For a distance of -2 the sides are drawn out by 6 so that they cross, and the faces of the
    // room must be more than 1.96 away from the skin. At a factor of 1, rounding would decide over
    // faces that are moved just right.
    constexpr double beyond = 3, almost = 0.98; // times the distance
    constexpr int steps = 8;
    BOPAlgo_MakerVolume maker;
    for (const TopoDS_Shape& side : sidesOf(skin))
        maker.AddArgument(movedPatchesBeyond(side, distance, beyond * std::fabs(distance), steps));
    for (const TopoDS_Shape& lid : lids)
        maker.AddArgument(lid);
    // The sides and lids cross without sharing edges yet, so the maker has to intersect them
    // first. They must stay unchanged, as the lids are measured against the room afterwards.
    maker.SetIntersect(true);
    maker.SetNonDestructive(true);
    maker.Perform();
    std::vector<TopoDS_Shape> rooms;
    for (TopExp_Explorer room(maker.Shape(), TopAbs_SOLID); room.More(); room.Next())
        if (std::ranges::all_of(facesOf(room.Current()), [&](const TopoDS_Face& face) {
                return distanceTo(skin, face) > almost * std::fabs(distance);
            }))
            rooms.push_back(room.Current());
    if (rooms.size() != 1)
        throw Standard_DomainError("no room inside");
    return rooms.front();
}

struct Hollow {
    SidesOfSolid outside;
    Room inside;
};

Hollow hollowIn(const TopoDS_Shape& skin, double distance)
{
    const std::vector<TopoDS_Shape> lids = lidsOf(skin);
    const TopoDS_Shape room = roomWithin(skin, lids, distance);
    // The skin itself is the closed part outside, and its lids are the open faces.
    Hollow hollow{{{}, facesOf(skin)}, {}};
    TopExp::MapShapes(room, TopAbs_FACE, hollow.inside.skin);
    // A face of the room that lies in a lid is an opening. Lid and face are added together, which
    // keeps the two lists in step for wallsBetween.
    for (const TopoDS_Shape& lid : lids)
        for (const TopoDS_Face& face : facesOf(room))
            if (distanceTo(lid, face) < near) {
                hollow.outside.open.push_back(TopoDS::Face(lid));
                hollow.inside.openings.push_back(face);
            }
    return hollow;
}
} // namespace

TopoDS_Shape moveSharpSkin(const TopoDS_Shape& skin, double distance)
{
    const Room room = hollowIn(skin, distance).inside;
    BRepBuilderAPI_Sewing sewing(near);
    for (int i = 1; i <= room.skin.Extent(); ++i)
        if (std::ranges::none_of(room.openings, [&](const auto& face) { return face.IsSame(room.skin(i)); }))
            sewing.Add(room.skin(i));
    sewing.Perform();
    // The sign of the distance decides which way the new skin looks: above 0 it is turned round.
    return distance < 0 ? sewing.SewedShape() : sewing.SewedShape().Reversed();
}

TopoDS_Shape thickenSharpSkin(const TopoDS_Shape& skin, double thickness)
{
    const auto [outside, inside] = hollowIn(skin, thickness);
    return wallsBetween(outside, inside, true);
}
} // namespace zr::kernel
