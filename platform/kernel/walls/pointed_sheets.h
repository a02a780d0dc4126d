// Sheets of one face that runs out into a point, as the webs of a vault do in their foot. The kernel has no
// normal there, and moves none of it.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// The solid between the sheet and where it is when it is moved towards its normals. Throws where it is
// another one, is trimmed, or has creases.
TopoDS_Shape thickenPointed(const TopoDS_Shape& sheet, double thickness);
} // namespace zr::kernel
