#include "window/scale_zoom.h"

#include <algorithm>
#include <cmath>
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

namespace
{
constexpr double sameScale = 1e-6;

// The scale from which the wheel has left those of the list: it leads back there.
struct OwnScale {
    ZrDbObjectId viewport;
    double size = 0;
    ZrString annotations; // that were shown with it
    double wheeled = 0;   // where the wheel has led last; 0: past all of them

    bool isLeft(const ZrViewport& from, double seen) const
    {
        return viewport == from.vportEntityId() &&
               (wheeled == 0 || std::abs(seen - wheeled) <= sameScale * seen);
    }
};
OwnScale ownScale;
} // namespace

static double heightOnSheet(const ZrViewport& viewport)
{
    const ZrDbObjectPointer<ZrDbViewport> frame(viewport.vportEntityId());
    return frame ? frame->height() : 0;
}

bool zoomToNextScale(bool isCloser, const ZrGePoint2d& fixed)
{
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
    if (!ownScale.isLeft(*GetCurVP(), seen))
        ownScale = {GetCurVP()->vportEntityId(), seen, name};
    double next = 0;
    ZrString annotations;
    const auto consider = [&](double stop, const ZrString& itsAnnotations) {
        const bool isBeyond = isCloser ? stop > seen * (1 + sameScale) : stop < seen * (1 - sameScale);
        if (isBeyond && (next == 0 || (isCloser ? stop < next : stop > next))) {
            next = stop;
            annotations = itsAnnotations;
        }
    };
    for (const ZrScaleEntry& each : scales) // some have two names, in feet and as a ratio
        consider(size(each), each.name);
    consider(ownScale.size, ownScale.annotations);
    if (next == 0) {
        ownScale.wheeled = 0;
        return false;
    }
    ViewChange change;
    change.zoomAbout(fixed, seen / next);
    if (change.show()) {
        ownScale.wheeled = next;
        setSysVarString(L"CANNOSCALE", annotations);
    }
    return true;
}
