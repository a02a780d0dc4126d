#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// The body with planes in place of flat splines, as which the sides of lofts and leaning bodies come: so
// faces can be drawn on, and measured exactly.
TopoDS_Shape withPlanes(const TopoDS_Shape& body);

// Where the kernel merges faces in one plane, those that only touch in a corner may become one with several
// outlines. Such a face can neither be measured nor moved, and is lost when it is stored: here each outline
// has a face of its own.
TopoDS_Shape withOutlinesApart(const TopoDS_Shape& body);
} // namespace zr::kernel
