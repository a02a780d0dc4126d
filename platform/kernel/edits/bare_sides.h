// Roundings, and bevels, beside what stands on a round side or leads into it, and beside round notches and
// posts at the outline of a flat one: the kernel lets them run over the borders of these, or end there.
#pragma once

#include "kernel/edits/chosen_lines.h"
#include "kernel/edits/past_borders.h"

namespace zr::kernel
{
// As if there were none; then what stands above a rounded end goes down to the rounding, and a hole beside a
// rounded foot up through it. Null: there are none, or they can't be taken off.
TopoDS_Shape roundWithBareSides(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                                const RoundBody& roundUsually, RimReach reach = RimReach::BetweenPlanes);
} // namespace zr::kernel
