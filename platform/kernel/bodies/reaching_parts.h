// A sheet that ends within a solid parts nothing there, but stays in the piece as a slit: the kernel takes
// that for sound, and can't make the piece again from what a drawing holds.
#pragma once

#include <BRepBuilderAPI_MakeShape.hxx>

namespace zr::kernel
{
// Of the sheet what reaches through the solid after both were split by each other. Null: nothing does.
TopoDS_Shape partsThatReachThrough(const TopoDS_Shape& solid, const TopoDS_Shape& sheet,
                                   BRepBuilderAPI_MakeShape& splitter);
} // namespace zr::kernel
