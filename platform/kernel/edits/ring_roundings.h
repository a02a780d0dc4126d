// Roundings round bores, slots and posts that reach farther than the flat face round these: the kernel's own
// would end in a patch of any form there.
#pragma once

#include <functional>

#include "kernel/edits/edits.h"

namespace zr::kernel
{
using RoundEdges = std::function<TopoDS_Shape(const std::vector<EdgeRadius>& edges)>;

// Takes off what lies between each rim and its rounding, as a cutter does that leaves the part at its side,
// or fills the foot of a post up to the wall beside it. The other edges are rounded as usual. Null: all can
// be.
TopoDS_Shape roundRingsPastBorders(const Shape& solid, const std::vector<EdgeRadius>& edges,
                                   const RoundEdges& roundUsually);
} // namespace zr::kernel
