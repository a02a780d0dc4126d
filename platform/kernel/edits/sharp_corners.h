// Where a rounding runs into the end of a round arch, the kernel doesn't find the corner that was there
// before it. Between flat sides that is a straight bar, which is put there again.
#pragma once

#include "kernel/edits/roundings.h"

namespace zr::kernel
{
// Throws where more than the rounding would change.
ChangedSolid withSharpCorner(const SharedShape& solid, int rounding);
} // namespace zr::kernel
