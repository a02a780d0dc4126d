// Roundings as high as the solid, which leave nothing of the sides below their edges: the kernel's own need a
// strip of them.
#pragma once

#include "kernel/edits/edits.h"

namespace zr::kernel
{
// The rounding ends in the far edge of the side. Refuses where it ends before that or beyond it.
TopoDS_Shape roundOverWholeSides(const Shape& solid, const std::vector<EdgeRadius>& edges);
} // namespace zr::kernel
