// Which side of a sheet its faces look to.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Faces that meet look to the same side, as the first of them does. Solids stay as they are, and so does what
// meets where more than two faces end.
TopoDS_Shape withOneFront(const TopoDS_Shape& sheet);
} // namespace zr::kernel
