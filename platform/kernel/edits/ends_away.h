// Roundings, and bevels, in round sides that reach past the end of these: the kernel's own would end in a
// patch of any form there.
#pragma once

#include "kernel/edits/past_borders.h"

namespace zr::kernel
{
// As if the part were longer there, or the wall at the end of a rounded foot stood farther off. Null: none
// reaches as far.
TopoDS_Shape roundWithEndsAway(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                               const RoundBody& roundUsually);
} // namespace zr::kernel
