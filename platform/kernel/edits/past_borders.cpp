#include "kernel/edits/past_borders.h"

#include "kernel/edits/ends_away.h"
#include "kernel/edits/parts_aside.h"
#include "kernel/edits/parts_on_round_sides.h"
#include "kernel/edits/ring_roundings.h"

namespace zr::kernel
{
TopoDS_Shape blendPastBorders(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                              const RoundBody& blendUsually)
{
    const auto blendBare = [&](const SharedShape& body, const std::vector<EdgeRadius>& some) {
        const TopoDS_Shape made = roundWithEndsAway(body, some, blendUsually);
        return made.IsNull() ? blendUsually(body, some) : made;
    };
    const auto blendInRoundSides = [&](const SharedShape& body, const std::vector<EdgeRadius>& some) {
        const TopoDS_Shape made = roundWithRoundSidesBare(body, some, blendBare);
        return made.IsNull() ? roundWithEndsAway(body, some, blendUsually) : made;
    };
    const auto blend = [&](const SharedShape& body, const std::vector<EdgeRadius>& some) {
        const TopoDS_Shape made = blendInRoundSides(body, some);
        return made.IsNull() ? blendUsually(body, some) : made;
    };
    const TopoDS_Shape made = roundWithPartsAside(*solid, edges, blend);
    return made.IsNull() ? blendInRoundSides(solid, edges) : made;
}

TopoDS_Shape roundPastBorders(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                              const RoundBody& roundUsually)
{
    const auto roundOthers = [&](const std::vector<EdgeRadius>& others) {
        const TopoDS_Shape made = blendPastBorders(solid, others, roundUsually);
        return made.IsNull() ? roundUsually(solid, others) : made;
    };
    const TopoDS_Shape made = roundRingsPastBorders(*solid, edges, roundOthers);
    return made.IsNull() ? blendPastBorders(solid, edges, roundUsually) : made;
}
} // namespace zr::kernel
