// Solids from areas that go along a path.
#pragma once

#include "kernel/bodies/sweep_paths.h"

namespace zr::kernel
{
TopoDS_Shape sweep(const Shape& area, const Curves& path, const SweepWishes& wishes);
TopoDS_Shape sweepLine(const Curves& line, const Curves& path, const SweepWishes& wishes);
} // namespace zr::kernel
