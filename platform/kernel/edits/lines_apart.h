// Edges whose roundings, or bevels, meet though they don't touch each other: the kernel finds no way through
// there.
#pragma once

#include "kernel/edits/past_borders.h"

namespace zr::kernel
{
// Each line as if the others stayed sharp: what one of them takes off or fills is gone, or there. Null: all
// of them hang together.
TopoDS_Shape blendLinesAlone(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                             const RoundBody& blend);
} // namespace zr::kernel
