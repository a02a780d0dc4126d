// Roundings that reach farther than the face beside them: the kernel's own would end in a wrong form there,
// and say nothing.
#pragma once

#include <functional>

#include "kernel/edits/edits.h"

namespace zr::kernel
{
using RoundBody = std::function<TopoDS_Shape(const SharedShape& solid, const std::vector<EdgeRadius>& edges)>;

// Null: none does, and they can be made as usual.
TopoDS_Shape blendPastBorders(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                              const RoundBody& blendUsually); // bevels, too
TopoDS_Shape roundPastBorders(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                              const RoundBody& roundUsually);
} // namespace zr::kernel
