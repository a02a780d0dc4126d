// Hulls, bottles and whatever else is made of curved patches with flat ends. Where the kernel finds no skin
// inside of them, each face is moved for itself, and the room between these is looked for.
#pragma once

#include <set>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// With walls inside the solid, below 0 outside, which end at the open faces. Throws where the solid is
// another one, and where it has no such room.
TopoDS_Shape hollowHull(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness);
} // namespace zr::kernel
