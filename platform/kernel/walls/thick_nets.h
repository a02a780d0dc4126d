// Sheets of many flat pieces that bend a little everywhere, such as land between surveyed points.
#pragma once

#include "kernel/guard/guarded.h"

namespace zr::kernel
{
// Planes beside more than three pieces share no corner: corners go where they are as good as that far from
// all of them. Throws where that is too little here and too much there, and where a piece is bent or has a
// hole.
TopoDS_Shape thickenNet(const TopoDS_Shape& sheet, double thickness);
TopoDS_Shape moveNet(const TopoDS_Shape& sheet, double distance);
bool isLargeNet(const TopoDS_Shape& sheet);
// The kernel's way is exact where few pieces meet, and takes minutes to fail on land.
template <class ByKernel, class AsNet>
TopoDS_Shape byKernelOrAsNet(const TopoDS_Shape& sheet, const ByKernel& byKernel, const AsNet& asNet)
{
    const bool isLarge = isLargeNet(sheet);
    const TopoDS_Shape made = guarded([&] { return isLarge ? asNet() : byKernel(); }, TopoDS_Shape());
    if (!made.IsNull())
        return made;
    return isLarge ? byKernel() : asNet();
}
} // namespace zr::kernel
