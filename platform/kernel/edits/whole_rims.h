// Bevels all round a flat face that are wider than its rounded corners: the kernel's own need some of these.
#pragma once

#include "kernel/edits/whole_sides.h"

namespace zr::kernel
{
// The sides stand upright on the face. Beyond the rounding the bevel has a mitre, as one that is milled
// there. Refuses all else.
TopoDS_Shape bevelWholeRim(const Shape& solid, const EdgeCuts& cuts);
bool areLinesAndArcs(const Shape& solid, const std::vector<int>& edges);
} // namespace zr::kernel
