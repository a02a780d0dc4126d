// Roundings and bevels round bores, slots, posts and the ends of shafts that reach farther than the flat face
// there: the kernel's own would end in a patch of any form, or before a flat side.
#pragma once

#include <functional>

#include "kernel/edits/edits.h"
#include "kernel/measures/blends.h"

namespace zr::kernel
{
using RoundEdges = std::function<TopoDS_Shape(const std::vector<EdgeRadius>& edges)>;

// Takes off what lies between each rim and its rounding, as a cutter does that leaves the part at its side,
// or fills the foot of a post up to the wall beside it. The other edges are rounded as usual. Null: all can
// be. With a size they are bevels.
TopoDS_Shape roundRingsPastBorders(const Shape& solid, const std::vector<EdgeRadius>& edges,
                                   const RoundEdges& roundUsually, const BevelSize* bevel = nullptr);
} // namespace zr::kernel
