#include "window/scale_zoom.h"

#include <algorithm>
#include <span>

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

bool zoomToNextScale(bool isCloser)
{
    constexpr double sameScale = 1e-6;
    const double height = heightOnSheet(*GetCurVP());
    if (height == 0)
        return true;
    ZrScaleEntry* list = nullptr;
    int count = 0;
    zredLoadAndFilterScaleList(list, count, getSysVarInt(L"HIDEXREFSCALES") == 1, true, nullptr);
    const ZrScopeGuard release([] {}, [&] { zredFreeScaleList(list, count); });

    const auto size = [](const ZrScaleEntry& scale) { return scale.paperUnits / scale.drawingUnits; };
    const std::span<const ZrScaleEntry> scales(list, static_cast<std::size_t>(count));
    const ZrString name = getSysVarString(L"CANNOSCALE");
    if (std::ranges::none_of(scales, [&](const auto& scale) { return name.equalsNoCase(scale.name); }))
        return true;
    // Annotations may have another scale: from there the view would jump far away.
    const double seen = height / GetCurVP()->to_pview().height;
    const ZrScaleEntry* next = nullptr; // some have two names, in feet and as a ratio
    for (const ZrScaleEntry& each : scales) {
        const bool isBeyond =
            isCloser ? size(each) > seen * (1 + sameScale) : size(each) < seen * (1 - sameScale);
        if (isBeyond && (!next || (isCloser ? size(each) < size(*next) : size(each) > size(*next))))
            next = &each;
    }
    if (!next)
        return false;
    ViewChange change;
    change.view.height = height / size(*next);
    if (change.show())
        setSysVarString(L"CANNOSCALE", next->name);
    return true;
}
