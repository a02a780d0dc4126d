// A room inside a solid, or one that holds it, and the walls between both.
#pragma once

#include <vector>

#include <TopoDS_Face.hxx>
#include <TopTools_IndexedMapOfShape.hxx>

namespace zr::kernel
{
struct Room {
    TopTools_IndexedMapOfShape skin;
    std::vector<TopoDS_Face> openings; // of the skin, one for each open face, in its plane
};

struct SidesOfSolid {
    std::vector<TopoDS_Face> open, closed;
};

// Nothing is crossed: the faces of both are sewn together, with rings round the openings.
TopoDS_Shape wallsBetween(const SidesOfSolid& solid, const Room& room, bool isRoomInside);
} // namespace zr::kernel
