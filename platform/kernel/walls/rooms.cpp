/*
 * Joins the faces of a solid and of a room into the solid between them. The closed faces, the
 * room's skin without its openings, and one ring for each opening are sewn together, and solidOf
 * turns the result into a solid. The open faces and the openings belong together by index, so both
 * lists must have the same order.
 */
#include "kernel/walls/rooms.h"

#include <algorithm>
#include <functional>

#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepTools.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/measures/measures.h"
#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
namespace
{
// Both lie in one plane, which may look to the other side in one of them.
TopoDS_Face ring(const TopoDS_Face& outer, const TopoDS_Face& inner)
{
    // Both faces are set to forward, so the normals compare the planes themselves. A hole must run
    // against the outer loop: its wire is reversed where the planes look the same way, and already
    // runs right where they don't.
    const auto front = [](const TopoDS_Face& face) { return TopoDS::Face(face.Oriented(TopAbs_FORWARD)); };
    const TopoDS_Wire hole = BRepTools::OuterWire(front(inner));
    const bool isAlike = middleOfFace(front(outer)).normal.Dot(middleOfFace(front(inner)).normal) > 0;
    return BRepBuilderAPI_MakeFace(front(outer), isAlike ? TopoDS::Wire(hole.Reversed()) : hole);
}

// One skin where there are openings, else one within the other.
TopoDS_Shape solidOf(const TopoDS_Shape& skins)
{
    std::vector<TopoDS_Shape> bodies;
    for (TopExp_Explorer skin(skins, TopAbs_SHELL); skin.More(); skin.Next())
        bodies.push_back(solidIn(skin.Current()));
    if (bodies.empty() || bodies.size() > 2)
        throw Standard_DomainError("the faces don't fit together");
    // The larger skin comes first and stays as it is; the smaller is reversed and bounds the
    // hollow. Skins round 1000 and 512 leave walls of 488.
    std::ranges::sort(bodies, std::greater(), roughVolumeOf);
    BRepBuilderAPI_MakeSolid solid;
    for (const TopoDS_Shape& body : bodies) {
        const TopoDS_Shape skin = TopExp_Explorer(body, TopAbs_SHELL).Current();
        solid.Add(TopoDS::Shell(body.IsSame(bodies.front()) ? skin : skin.Reversed()));
    }
    return solid.Solid();
}
} // namespace

TopoDS_Shape wallsBetween(const SidesOfSolid& solid, const Room& room, bool isRoomInside)
{
    constexpr double near = 1e-5;
    TopTools_IndexedMapOfShape openings;
    BRepBuilderAPI_Sewing walls(near);
    for (const TopoDS_Face& face : solid.closed)
        walls.Add(face);
    for (std::size_t i = 0; i < room.openings.size(); ++i) {
        const TopoDS_Face& opening = room.openings[i];
        openings.Add(opening);
        walls.Add(isRoomInside ? ring(solid.open[i], opening) : ring(opening, solid.open[i]));
    }
    // An opening that was sewn in would shut the room again. The map ignores orientation, so it is
    // found either way round.
    for (int i = 1; i <= room.skin.Extent(); ++i)
        if (!openings.Contains(room.skin(i)))
            walls.Add(room.skin(i));
    walls.Perform();
    return solidOf(walls.SewedShape());
}
} // namespace zr::kernel
