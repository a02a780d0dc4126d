/*
 * Finds the scale next to the current annotation scale in the drawing's list and zooms the
 * viewport so that it shows the drawing at that scale. Nothing happens if the current scale isn't
 * in the list, the frame has no height, or the end of the list is reached.
 */
#include "window/scale_zoom.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <vector>

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/ZrDbViewport.h"
#include "runtime/ZrString.h"
#include "variables/system_variables.h"
#include "viewports/listed_scales.h"
#include "viewports/ZrViewport.h"
#include "window/view_change.h"

static double heightOnSheet(const ZrViewport& viewport)
{
    const ZrDbObjectPointer<ZrDbViewport> frame(viewport.vportEntityId());
    return frame ? frame->height() : 0;
}

void zoomToNextScale(bool isCloser, const ZrGePoint2d& fixed)
{
    ZrScaleEntry* list = nullptr;
    int count = 0;
    zredLoadAndFilterScaleList(list, count, getSysVarInt(L"HIDEXREFSCALES") == 1, true, nullptr);
    // Frees the list on every way out, the early returns included.
    const ZrScopeGuard release([] {}, [&] { zredFreeScaleList(list, count); });
    const auto size = [](const ZrScaleEntry& scale) { return scale.paperUnits / scale.drawingUnits; };
    std::vector<ZrScaleEntry> scales(list, list + count);
    std::ranges::stable_sort(scales, std::greater(), size);
    const ZrString name = getSysVarString(L"CANNOSCALE");
    const auto current =
        std::ranges::find_if(scales, [&](const auto& scale) { return name.equalsNoCase(scale.name); });
    const double height = heightOnSheet(*GetCurVP());
    if (height == 0 || current == scales.end())
        return;
    // Sorted from large to small, with equal sizes side by side. For 1, 1, 0.5 and a current size
    // of 1, going closer ends here and going away takes 0.5.
    const auto [first, last] = std::ranges::equal_range(scales, size(*current), std::greater(), size);
    if (isCloser ? first == scales.begin() : last == scales.end())
        return;
    const ZrScaleEntry& next = isCloser ? *std::prev(first) : *last; // 1:1 and 1'-0"=1'-0" are the same
    ViewChange change;
    // A frame 200 high at 1:50 shows 200 / 0.02 = 10000 units; if 20000 are seen now, the factor
    // is 0.5.
    change.zoomAbout(fixed, height / size(next) / GetCurVP()->to_pview().height);
    // The variable follows only a view that was really changed, so the two stay in step.
    if (change.show())
        setSysVarString(L"CANNOSCALE", next.name);
}
