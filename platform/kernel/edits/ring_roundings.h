// Roundings round a bore or a post that reach farther than the flat face round it: the kernel's own would end
// in a patch of any form there.
#pragma once

#include "kernel/edits/edits.h"

namespace zr::kernel
{
// Takes off what lies between each rim and its rounding, as a cutter does that leaves the part at its side,
// or fills the foot of a post up to the wall beside it. Null: they have room, or are something else.
TopoDS_Shape roundRingsPastBorders(const Shape& solid, const std::vector<EdgeRadius>& edges);
} // namespace zr::kernel
