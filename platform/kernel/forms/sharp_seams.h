// What is made of a closed spline with a sharp point, such as a leaf or a blade, is one face all round, and
// its sharp edge but the seam of that: nobody sees seams or can pick them, and the kernel rounds no edge that
// ends at one. So the face is parted halfway round, and both halves meet in a true edge.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
TopoDS_Shape withoutSharpSeams(const TopoDS_Shape& body);
} // namespace zr::kernel
