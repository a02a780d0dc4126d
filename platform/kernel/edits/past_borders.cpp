/*
 * Tries several ways of rounding in a fixed order, where a null shape means that a way has nothing
 * to do and the next one gets its turn. Rings come first, then parts aside, bare sides and ends
 * away. Each of these outer ways rounds its prepared body through the ways after it, so that
 * several obstacles at one edge are dealt with one inside the other.
 */
#include "kernel/edits/past_borders.h"

#include "kernel/edits/bare_sides.h"
#include "kernel/edits/ends_away.h"
#include "kernel/edits/parts_aside.h"
#include "kernel/edits/ring_roundings.h"

namespace zr::kernel
{
// The other way where the first one finds nothing to do.
static RoundBody orElse(const RoundBody& first, const RoundBody& other)
{
    // Copies both ways, since callers build such chains from temporaries that are gone when the
    // chain runs.
    return [=](const SharedShape& solid, const std::vector<EdgeRadius>& edges) {
        const TopoDS_Shape made = first(solid, edges);
        return made.IsNull() ? other(solid, edges) : made;
    };
}

static TopoDS_Shape blendBesideOthers(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                                      const RoundBody& blendUsually)
{
    using Edges = std::vector<EdgeRadius>;
    const RoundBody endsAway = [&](const SharedShape& body, const Edges& some) {
        return roundWithEndsAway(body, some, blendUsually);
    };
    const RoundBody bareSides = [&](const SharedShape& body, const Edges& some) {
        return roundWithBareSides(body, some, orElse(endsAway, blendUsually));
    };
    const RoundBody inSides = orElse(bareSides, endsAway);
    const RoundBody partsAside = [&](const SharedShape& body, const Edges& some) {
        return roundWithPartsAside(*body, some, orElse(inSides, blendUsually));
    };
    // Unlike the chains within, this one doesn't end in blendUsually, so null still reaches the
    // caller where no way applies.
    return orElse(partsAside, inSides)(solid, edges);
}

TopoDS_Shape blendPastBorders(const SharedShape& solid, const std::vector<EdgeRadius>& edges,
                              const RoundBody& blendUsually, const BevelSize* bevel)
{
    const RoundBody blend = [&](const SharedShape& body, const std::vector<EdgeRadius>& some) {
        return blendBesideOthers(body, some, blendUsually);
    };
    const auto blendOthers = [&](const std::vector<EdgeRadius>& others) {
        return orElse(blend, blendUsually)(solid, others);
    };
    const TopoDS_Shape made = roundRingsPastBorders(*solid, edges, blendOthers, bevel);
    return made.IsNull() ? blend(solid, edges) : made;
}
} // namespace zr::kernel
