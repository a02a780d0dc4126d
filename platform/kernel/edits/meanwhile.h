// Edges that are rounded, or bevelled, while the solid is another one, so that there is room for that.
#pragma once

#include "kernel/edits/past_borders.h"
#include "kernel/edits/weighed_body.h"

namespace zr::kernel
{
// Those that the other one lacks follow once it is restored.
using Restore = std::function<void(WeighedBody& rounded)>;
TopoDS_Shape roundMeanwhile(const Shape& solid, const std::vector<EdgeRadius>& edges,
                            const SharedShape& other, const RoundBody& roundUsually, const Restore& restore);
} // namespace zr::kernel
