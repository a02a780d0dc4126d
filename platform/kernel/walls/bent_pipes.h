// Round bars that follow any curve, as springs, hoses and handrails do. The room inside has the same middle:
// no crossing has to be found for it, which the kernel misses where coils lie close together.
#pragma once

#include <set>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Below 0 the walls lie outside. Throws where the solid is no such bar, or has no room inside.
TopoDS_Shape hollowBentPipe(const TopoDS_Shape& bar, const std::set<int>& openFaces, double thickness);
} // namespace zr::kernel
