/*
 * Lets a loop that is bound by several objects follow one closed curve instead, where such a curve
 * coincides with it. followWholeOutlines picks the loops that qualify, gathers the visible closed
 * curves at the hatch, and compares them by box first and by shape after that. On a match the
 * sources of the curve replace those of the loop, whose shape stays as it was.
 */
#include "hatch/whole_outlines.h"

#include <algorithm>
#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/box_tree.h"
#include "hatch/compared_areas.h"
#include "hatch/objects_around.h"
#include "regeneration/seen_parts.h"

namespace
{

// A side goes no further than the area: it may be a wall that is left when the outline is cut open there.
bool runOnOrAreClosed(const ZrDbHatchLoop& loop, const ZrGeVector3d& normal)
{
    // The samples include both ends: parameters from 0 to 98 give 0, 2, 4 and so on up to 98.
    constexpr int count = 50;
    const double width = outlineWidth * sizeOf({{loop}, {}});
    const IndexedOutline outline(loop.outline(width / 4));
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    const auto liesOnOutline = [&](const ZrDbCurve& curve) {
        double from = 0, to = 0;
        ZrGePoint3d place;
        // Without a parameter range no place is tested and the curve counts as lying on the
        // outline. If it is open, its loop then keeps its sources.
        for (int i = 0; curve.paramRange(from, to) == Zorv::eOk && i < count; ++i)
            if (curve.pointAt(std::lerp(from, to, i / (count - 1.0)), place) == Zorv::eOk) {
                const ZrGePoint3d inPlane = toPlane * place;
                if (!outline.isOnEdge({inPlane.x, inPlane.y}, width))
                    return false;
            }
        return true;
    };
    return std::ranges::none_of(loop.sources, [&](ZrDbObjectId id) {
        const ZrDbObjectPointer<ZrDbCurve> curve(id);
        return curve && !curve->isClosed() && liesOnOutline(*curve);
    });
}

std::vector<ZrDbHatchLoop> closedOutlinesAt(const ZrDbHatch& hatch)
{
    const auto isSeen = [](ZrDbObjectId id) {
        // The walk stops at the first seen part and then returns false, hence the negation.
        return !forEachSeenPart(id, [](const SeenPart&) { return false; });
    };
    std::vector<ZrDbHatchLoop> outlines;
    for (const ZrDbObjectId id : objectsAt(hatch))
        if (const ZrDbObjectPointer<ZrDbCurve> curve(id); curve && curve->isClosed() && isSeen(id))
            zr::joinIntoLoops({curve.object()}, hatch.normal(), outlines);
    return outlines;
}

} // namespace

void followWholeOutlines(ZrDbHatch& hatch)
{
    // The pointers stay good because below this the sources change, not the list of loops.
    std::vector<ZrDbHatchLoop*> loops;
    for (ZrDbHatchLoop& loop : hatch.impHatch()->loops)
        if (!loop.isRoundText() && loop.sources.length() > 1 && runOnOrAreClosed(loop, hatch.normal()))
            loops.push_back(&loop);
    if (loops.empty())
        return;
    const std::vector<ZrDbHatchLoop> outlines = closedOutlinesAt(hatch);
    std::vector<zr::FlatBox> boxes;
    // The boxes keep the order of the outlines, so a number from the tree serves for both.
    std::ranges::transform(outlines, std::back_inserter(boxes), boxOf);
    const zr::BoxTree tree(std::move(boxes));
    for (ZrDbHatchLoop* const loop : loops)
        tree.visit(boxOf(*loop), [&](std::size_t i) {
            if (coincide(outlines[i], *loop))
                loop->sources = outlines[i].sources;
        });
}
