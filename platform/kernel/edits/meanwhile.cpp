/*
 * Rounds the edges that another solid shares with this one while it still has that other form,
 * lets the caller restore the body, and then rounds the edges that were left. Edge numbers differ
 * from body to body, so edges are matched by edgeLike, where a negative number means that there is
 * none.
 */
#include "kernel/edits/meanwhile.h"

#include "kernel/edits/followed_faces.h"
#include "kernel/edits/roundings.h"
#include "kernel/guard/guarded.h"
#include "modeler/shape/same_parts.h"

namespace zr::kernel
{
// They may go on smoothly into a rounding that was made first, and would take further edges along.
static EdgeRadius edgeAfterwards(const Shape& shape, const Shape& solid, const EdgeRadius& before)
{
    const int edge = edgeLike(shape, solid, before.edge);
    if (edge < 0 || edgesRoundedWith(shape, {edge}).size() > edgesRoundedWith(solid, {before.edge}).size())
        throw Refusal(Zorv::eNoRoomForRounding);
    return {edge, before.radius};
}

TopoDS_Shape roundMeanwhile(const Shape& solid, const std::vector<EdgeRadius>& edges,
                            const SharedShape& other, const RoundBody& roundUsually, const Restore& restore)
{
    std::vector<EdgeRadius> now, left;
    for (const EdgeRadius& each : edges)
        if (const int edge = edgeLike(*other, solid, each.edge); edge >= 0)
            now.push_back({edge, each.radius});
        else
            left.push_back(each);
    // Without a shared edge there is nothing to round on the other solid.
    if (now.empty())
        throw Refusal(Zorv::eNoRoomForRounding);
    WeighedBody rounded(roundUsually(other, now));
    restore(rounded);
    if (left.empty())
        return rounded.result();
    // The edges left are looked up in the restored body before any of them is rounded, and all go
    // into one call, so their numbers still fit.
    const SharedShape whole = solidOf(rounded.result());
    for (EdgeRadius& each : left)
        each = edgeAfterwards(*whole, solid, each);
    return roundUsually(whole, left);
}
} // namespace zr::kernel
