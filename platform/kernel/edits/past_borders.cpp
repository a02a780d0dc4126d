#include "kernel/edits/past_borders.h"

#include "kernel/edits/parts_aside.h"
#include "kernel/edits/ring_roundings.h"

namespace zr::kernel
{
TopoDS_Shape roundPastBorders(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                              const RoundBody& roundUsually)
{
    const auto roundOthers = [&](const std::vector<EdgeRadius>& others) {
        const TopoDS_Shape made = roundWithPartsAside(*solid, others, roundUsually);
        return made.IsNull() ? roundUsually(solid, others) : made;
    };
    const TopoDS_Shape made = roundRingsPastBorders(*solid, edges, roundOthers);
    return made.IsNull() ? roundWithPartsAside(*solid, edges, roundUsually) : made;
}
} // namespace zr::kernel
