// Solids and surfaces that lead from section to section, perhaps along a path.
#pragma once

#include "kernel/bodies/sweep_paths.h"

namespace zr::kernel
{
TopoDS_Shape loft(const std::vector<SharedShape>& areas, const LoftWishes& wishes);
TopoDS_Shape skinAlong(const Curves& path, const std::vector<TopoDS_Wire>& sections, bool isSolid);
} // namespace zr::kernel
