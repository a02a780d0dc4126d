// Where a rounding runs into the end of a round arch, the kernel doesn't find the corner that was there
// before it. Between flat sides that is a straight bar, and at the arch itself a bent one, which is put there
// again.
#pragma once

#include "kernel/edits/roundings.h"

namespace zr::kernel
{
// Where another rounding goes on from its end, the bar ends in a face that is none of the solid's.
ChangedSolid withSharpCorner(const SharedShape& solid, int rounding);
} // namespace zr::kernel
