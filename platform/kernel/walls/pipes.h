// Round bars that run straight and in bends, with mitres wherever they like. The kernel finds walls for such
// a pipe only if the seams of its faces meet; a thinner bar with the same middle needs no such luck.
#pragma once

#include <set>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Below 0 the walls lie outside. Throws where the solid is no such bar, or has no room inside.
TopoDS_Shape hollowPipe(const TopoDS_Shape& bar, const std::set<int>& openFaces, double thickness);
} // namespace zr::kernel
