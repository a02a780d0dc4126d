// Rings that lie flush on one another, as those of a turned coin on its blank, only become one face where
// their seams are in line: the kernel finds no end for a new seam elsewhere. So one is turned, with those
// beside it whose seams end at the same corners.
#pragma once

#include <vector>

#include <BRepTools_ReShape.hxx>
#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// One after the other. None: nothing has to be turned.
std::vector<Handle(BRepTools_ReShape)> turnsOfRings(const TopoDS_Shape& body);
} // namespace zr::kernel
