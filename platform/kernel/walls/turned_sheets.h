// Sheets that a line has made by turning about an axis: vases, towers and domes of copper. Their profile is
// moved in its plane, and turned again. The kernel leaves gaps where it bends by a few degrees, and takes
// long where it is a spline.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Moved towards their normals, and the solid between both places. They throw where the sheet is another one,
// or bends too sharply.
TopoDS_Shape moveTurned(const TopoDS_Shape& sheet, double distance);
TopoDS_Shape thickenTurned(const TopoDS_Shape& sheet, double thickness);
} // namespace zr::kernel
