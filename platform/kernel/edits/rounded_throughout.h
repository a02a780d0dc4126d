// Beside other things the kernel may leave a part of a corner sharp, or a ridge on its rounding, and say
// nothing.
#pragma once

#include "kernel/edits/edits.h"

namespace zr::kernel
{
bool areRoundedThroughout(const Shape& now, const Shape& before, const std::vector<EdgeRadius>& edges);
} // namespace zr::kernel
