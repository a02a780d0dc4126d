// Shapes whose faces and edges are all splines, as what stretches them needs.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
TopoDS_Shape asSplines(const TopoDS_Shape& shape);
} // namespace zr::kernel
