/*
 * Takes tools off a blank in up to three ways, from the quickest to the most patient. With several
 * tools, one cut with all of them comes first, then a cut with their union, and at last one cut
 * after the other. A later way is tried only where the earlier one gave neither a shape nor a
 * status that isFinal accepts.
 */
#include "kernel/bodies/subtractions.h"

#include <algorithm>

#include "database/ZrDbHostApplicationServices.h"
#include "kernel/bodies/booleans.h"
#include "kernel/bodies/crossing_tools.h"
#include "kernel/bodies/unions.h"
#include "kernel/guard/guarded.h"

namespace zr::kernel
{
namespace
{
// An empty result and a cancellation are answers, too. Other statuses, such as eNotApplicable for
// shapes that aren't solids, leave it to the next way.
bool isFinal(const ShapeResult& result)
{
    return result.shape || result.status == Zorv::eNothingThere || result.status == Zorv::eCancelled;
}

// Only tools that cross within the blank are united: to unite hundreds takes longer than to cut with them.
ShapeResult leftAtOnce(const SharedShape& blank, const std::vector<SharedShape>& tools)
{
    const auto isSolid = [](const SharedShape& shape) { return shape->isSolid(); };
    if (!isSolid(blank) || !std::ranges::all_of(tools, isSolid))
        return {Zorv::eNotApplicable, nullptr};
    std::vector<TopoDS_Shape> bodies, cutters;
    for (const SharedShape& tool : tools)
        bodies.push_back(bodyOf(*tool));
    for (const std::vector<std::size_t>& group : groupsOfCrossing(bodies, bodyOf(*blank))) {
        std::vector<SharedShape> crossing;
        for (const std::size_t number : group)
            crossing.push_back(tools[number]);
        const ShapeResult united =
            crossing.size() > 1 ? unite(crossing) : ShapeResult{Zorv::eOk, crossing[0]};
        if (!united.shape)
            return united;
        cutters.push_back(bodyOf(*united.shape));
    }
    return leftOutside(bodyOf(*blank), cutters);
}

ShapeResult leftOneByOne(const SharedShape& blank, const std::vector<SharedShape>& tools)
{
    ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    ShapeResult left{Zorv::eOk, blank};
    for (const SharedShape& tool : tools) {
        left = combine(Combination::Subtract, bodyOf(*left.shape), bodyOf(*tool));
        // Without a shape there is nothing to cut further. The loop ends before the next turn
        // would read it, and the status goes to the caller.
        if (!left.shape)
            break;
        if (host && host->userBreak(false))
            return {Zorv::eCancelled, nullptr};
    }
    return left;
}
} // namespace

ShapeResult subtract(const SharedShape& blank, const std::vector<SharedShape>& tools)
{
    if (tools.size() > 1) {
        if (const ShapeResult left = guardedShape([&] { return leftAtOnce(blank, tools); }); isFinal(left))
            return left;
        const ShapeResult tool = unite(tools);
        if (tool.shape)
            return combine(Combination::Subtract, bodyOf(*blank), bodyOf(*tool.shape));
        if (tool.status == Zorv::eCancelled)
            return tool;
    }
    // A single tool comes here directly. With no tools the blank itself is returned with eOk.
    return leftOneByOne(blank, tools);
}
} // namespace zr::kernel
