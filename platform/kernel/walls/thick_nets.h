// Sheets of many flat pieces that bend a little everywhere, such as land between surveyed points.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Planes beside more than three pieces share no corner: corners go where they are as good as that far from
// all of them. Throws where that is too little here and too much there, and where a piece is bent or has a
// hole.
TopoDS_Shape thickenNet(const TopoDS_Shape& sheet, double thickness);
TopoDS_Shape moveNet(const TopoDS_Shape& sheet, double distance);
// The kernel's way is exact where few pieces meet, and takes minutes to fail on land.
bool isLargeNet(const TopoDS_Shape& sheet);
} // namespace zr::kernel
