/*
 * Keeps account of objects drawn in proportion to the height of the view, and queues those in
 * sight that were drawn for another height. noteSizedByView() is told of each while it is drawn;
 * resizeWithView() compares when the window has changed. `all` holds each one ever noted there,
 * `fitting` those drawn for the height in `height`.
 */
#include "regeneration/sized_by_view.h"

#include <utility>
#include <vector>

#include "display/display_queue.h"
#include "regeneration/extents.h"
#include "regeneration/ZrOcttree.h"
#include "viewports/current_viewport.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

void noteSizedByView(const ZrDbStub* entity, ZrViewport& viewport)
{
    SizedByView& sized = viewport.regenMarks().sized;
    const double height = viewport.scale().window.height();
    // The first object drawn at a new height makes the others outdated; they stay in `all`.
    if (std::exchange(sized.height, height) != height)
        sized.fitting.clear();
    sized.fitting.insert(entity);
    sized.all.insert(entity);
    sized.areAny = true;
}

bool resizeWithView(ZrViewport& viewport)
{
    SizedByView& sized = viewport.regenMarks().sized;
    const DisplayRect& window = viewport.scale().window;
    // A window is looked at once. While nothing is noted it isn't remembered either, so the first
    // object still gets its look.
    if (!sized.areAny || std::exchange(sized.lookedAt, window) == window)
        return false;
    const OverrideCurrentVp current(&viewport);
    eregion region;
    indexRegionOf(window.xMin, window.yMin, window.xMax, window.yMax, region);
    std::vector<ZrDbStub*> seen;
    octtree()->find(region, viewport.isPaperspace(), seen);
    // After a mere shift the height is the same, and objects that fit are left alone; those that
    // come into sight with an old size are queued.
    const bool fits = sized.height == window.height();
    std::vector<ZrDbObjectId> old;
    for (ZrDbStub* const each : seen)
        if (sized.all.contains(each) && !(fits && sized.fitting.contains(each)))
            old.emplace_back(each);
    return queueGraphicsUpdate(old.data(), static_cast<int>(old.size())) > 0;
}
