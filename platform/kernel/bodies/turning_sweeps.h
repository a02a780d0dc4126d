// Solids whose section turns, grows or shrinks along a path.
#pragma once

#include "kernel/bodies/sweep_paths.h"

namespace zr::kernel
{
TopoDS_Shape turningBody(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section,
                         const SweepWishes& wishes, bool isSolid);
// Where the path bends more tightly than the section is wide, what lies beyond the middle of the bend goes
// backwards: there the kernel's solids have room that counts twice, or less than nothing.
bool turnsInsideOut(const BRepAdaptor_CompCurve& path, const TopoDS_Wire& section, const SweepWishes& wishes);
// Brings what lies at a place of the path to its beginning, from where the sweep would have brought it there.
gp_Trsf wayBack(const BRepAdaptor_CompCurve& path, double place, bool banks);
} // namespace zr::kernel
