// Pieces that are bent from sheet to lead from a square to a round end: flat sides, and between them cones
// that run from a corner to a curve. The kernel can't move such a skin: close to their tips the moved cones
// would cross themselves.
#pragma once

#include <set>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// With walls inside the solid; outside it where the thickness is below 0. Throws where the solid is another
// one, and where a wall outside has a closed end.
TopoDS_Shape hollowFolded(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness);
} // namespace zr::kernel
