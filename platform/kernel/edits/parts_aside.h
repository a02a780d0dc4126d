// Roundings, and bevels, beside holes and posts that are nearer than they reach: the kernel lets them run
// over the borders of these.
#pragma once

#include "kernel/edits/past_borders.h"

namespace zr::kernel
{
// As if there were none. What stands above a rounded rim goes down to the rounding, and a hole beside a
// rounded foot up through it. Null: there are none.
TopoDS_Shape roundWithPartsAside(const Shape& solid, const std::vector<EdgeRadius>& edges,
                                 const RoundBody& roundUsually);
} // namespace zr::kernel
