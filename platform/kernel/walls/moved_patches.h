// Lofts lead from sections with corners to smooth ones: their creases fade out on the way. The kernel finds
// no line in which the offset faces meet there, so they are made one by one, from border to border.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Each face has four sides, and a crease becomes smooth on its way.
bool hasFadingCreases(const TopoDS_Shape& sheet);

// Along the normals of the faces. Filled: a solid, with walls between the sheet and where it is then. Throws
// where it has other faces, and where it is bent too sharply for the distance.
TopoDS_Shape movedPatches(const TopoDS_Shape& sheet, double distance, bool isFilled);
} // namespace zr::kernel
