#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// The body with planes in place of flat splines, as which the sides of lofts and leaning bodies come: so
// faces can be drawn on, and measured exactly.
TopoDS_Shape withPlanes(const TopoDS_Shape& body);
} // namespace zr::kernel
