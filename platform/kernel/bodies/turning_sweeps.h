// Solids whose section turns, grows or shrinks along a path.
#pragma once

#include "kernel/bodies/sweep_paths.h"

namespace zr::kernel
{
TopoDS_Shape turningBody(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section,
                         const SweepWishes& wishes, bool isSolid);
// Brings what lies at a place of the path to its beginning, from where the sweep would have brought it there.
gp_Trsf wayBack(const BRepAdaptor_CompCurve& path, double place, bool banks);
} // namespace zr::kernel
