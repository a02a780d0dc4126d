// Roundings and bevels that reach farther than the face beside them: the kernel's own would end in a wrong
// form there, and say nothing.
#pragma once

#include <functional>

#include "kernel/edits/edits.h"
#include "kernel/measures/blends.h"

namespace zr::kernel
{
using RoundBody = std::function<TopoDS_Shape(const SharedShape& solid, const std::vector<EdgeRadius>& edges)>;

// Null: none does, and they can be made as usual. With a size they are bevels.
TopoDS_Shape blendPastBorders(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                              const RoundBody& blendUsually, const BevelSize* bevel = nullptr);
} // namespace zr::kernel
