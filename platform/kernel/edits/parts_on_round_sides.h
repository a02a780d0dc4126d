// Roundings, and bevels, in round sides beside what stands there or leads into them: the kernel lets them run
// over the borders of these.
#pragma once

#include "kernel/edits/past_borders.h"

namespace zr::kernel
{
// As if there were none; then what stands above a rounded end goes down to the rounding, and a hole beside a
// rounded foot up through it. Null: there are none, or they can't be taken off.
TopoDS_Shape roundWithRoundSidesBare(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                                     const RoundBody& roundUsually);
} // namespace zr::kernel
