/*
 * Swaps each loop whose source has changed for the outline most like it among those the source
 * shows now. The outlines of a source are joined once and used up as loops take them, so two loops
 * never get the same one. The work is done on a copy that replaces `loops` only when each changed
 * one has found its match.
 */
#include "hatchfollowing/block_outlines.h"

#include <algorithm>

#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbSpatialFilter.h"
#include "hatch/compared_areas.h"

using Loops = std::vector<ZrDbHatchLoop>;

// None: it is no block, or shows only a part of it.
static Loops outlinesShownBy(ZrDbObjectId id, const ZrGeVector3d& normal)
{
    Loops outlines;
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    if (reference && ZrDbIndexFilterManager::getFilter(reference.object()).isNull())
        zr::joinIntoLoops({reference.object()}, normal, outlines);
    return outlines;
}

static bool take(ZrDbHatchLoop& loop, Loops& outlines)
{
    const double width = outlineWidth * sizeOf({{loop}, {}});
    const auto likenessToLoop = [&, before = loop.outline(width)](const ZrDbHatchLoop& now) {
        return likeness(before, now.outline(width));
    };
    const auto now = std::ranges::max_element(outlines, {}, likenessToLoop);
    // Even the best is refused when its likeness is 0: among outlines that all have 0, the largest
    // would be an arbitrary one.
    if (now == outlines.end() || likenessToLoop(*now) == 0)
        return false;
    // Flags of the old loop live on, but whether it is a polyline is told by the new outline
    // alone.
    now->type |= loop.type & ~ZrDbHatch::kPolyline;
    loop = std::move(*now);
    outlines.erase(now);
    return true;
}

bool followBlockOutlines(Loops& loops, const ZrGeVector3d& normal, const ChangedBoundary& changed)
{
    constexpr int traced = ZrDbHatch::kDerived | ZrDbHatch::kTextbox;
    Loops now = loops;
    std::map<ZrDbObjectId, Loops> outlines;
    for (ZrDbHatchLoop& loop : now) {
        if (std::ranges::none_of(loop.sources, [&](ZrDbObjectId id) { return changed.contains(id); }))
            continue;
        const ZrDbObjectId source = loop.sources[0];
        if (loop.sources.length() > 1 || loop.type & traced)
            return false;
        const auto [shown, isNew] = outlines.try_emplace(source);
        if (isNew)
            shown->second = outlinesShownBy(source, normal);
        if (!take(loop, shown->second))
            return false;
    }
    loops = std::move(now);
    return true;
}
