// Solids whose section turns, grows or shrinks along a path.
#pragma once

#include "kernel/bodies/sweep_paths.h"

namespace zr::kernel
{
TopoDS_Shape turningBody(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section,
                         const SweepWishes& wishes, bool isSolid);
} // namespace zr::kernel
