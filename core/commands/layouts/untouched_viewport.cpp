/*
 * Lets a layout's only viewport go on filling the sheet when the sheet changes size. The
 * constructor remembers a viewport that fills the usable or the printed area, and the destructor
 * measures that area again and fits the viewport to it. So the object has to be made before the
 * change and destroyed after it.
 */
#include "layouts/untouched_viewport.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "database/open_objects.h"
#include "database/ZrDbViewport.h"
#include "viewports/layout_viewports.h"
#include "viewports/tile_sets.h"

namespace
{
bool fills(const ZrDbViewport& viewport, const TileArea& area)
{
    constexpr double tolerance = 1e-6;
    return std::abs(viewport.width() - area.width()) < tolerance &&
           std::abs(viewport.height() - area.height()) < tolerance;
}

ZrDbObjectId viewportThatFills(const TileArea& area)
{
    constexpr int sheet = 1;
    ZrDbObjectId found;
    for (const ZrDbObjectId id : isTileModeOn() ? ZrDbObjectIdArray() : viewportsOfLayout()) {
        const ZrDbObjectPointer<ZrDbViewport> viewport(id);
        if (!viewport || viewport->number() == sheet)
            continue;
        // A second viewport, or one of another size, ends the search with null.
        if (!found.isNull() || !fills(*viewport, area))
            return {};
        found = id;
    }
    return found;
}

// 2, 1:500 or 1.5: somebody has chosen it, and has written it on the sheet. What a new viewport gets, or the
// wheel leaves, is none.
bool isChosenScale(double scale)
{
    // 0.002 passes because its inverse is 500, and 1.5 because ten times it is 15. 0.0371 fails:
    // neither it nor 26.954... is whole at any step.
    constexpr double most = 1e4, rounding = 1e-9;
    const auto isRound = [](double value) {
        for (const double step : {1., 10., 100.})
            if (value * step < most &&
                std::abs(value * step - std::round(value * step)) < rounding * value * step)
                return true;
        return false;
    };
    return scale > 0 && (isRound(scale) || isRound(1 / scale));
}
} // namespace

UntouchedViewport::UntouchedViewport()
{
    // The printed area is tried only if nothing fills the usable one. The function is kept, not
    // its result, so the destructor gets the new size.
    for (TileArea (*const area)() : {usableSheet, printedSheet})
        if (m_viewport.isNull() && curDwg) {
            m_viewport = viewportThatFills(area());
            m_area = area;
        }
}

UntouchedViewport::~UntouchedViewport()
{
    if (m_viewport.isNull() || isTileModeOn())
        return;
    const TileArea area = m_area();
    if (const ZrDbObjectPointer<ZrDbViewport> now(m_viewport);
        !now || fills(*now, area) || !(area.width() > 0 && area.height() > 0))
        return;
    if (const ZrDbObjectPointer<ZrDbViewport> viewport(m_viewport, ZrDb::kForWrite); viewport) {
        // Read before the resize, so that a chosen scale can be put back after it.
        const double scale = viewport->customScale();
        viewport->setCenterPoint({(area.x0 + area.x1) / 2, (area.y0 + area.y1) / 2, 0});
        viewport->setWidth(area.width());
        viewport->setHeight(area.height());
        if (isChosenScale(scale))
            viewport->setCustomScale(scale);
    }
    followViewportEntities(); // at once: the sheet may be plotted next
}
