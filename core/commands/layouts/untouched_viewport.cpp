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

ZrDbObjectId viewportThatFillsSheet()
{
    constexpr int sheet = 1;
    const TileArea area = usableSheet();
    ZrDbObjectId found;
    for (const ZrDbObjectId id : isTileModeOn() ? ZrDbObjectIdArray() : viewportsOfLayout()) {
        const ZrDbObjectPointer<ZrDbViewport> viewport(id);
        if (!viewport || viewport->number() == sheet)
            continue;
        if (!found.isNull() || !fills(*viewport, area))
            return {};
        found = id;
    }
    return found;
}
} // namespace

UntouchedViewport::UntouchedViewport() : m_viewport(curDwg ? viewportThatFillsSheet() : ZrDbObjectId()) {}

UntouchedViewport::~UntouchedViewport()
{
    if (m_viewport.isNull() || isTileModeOn())
        return;
    const TileArea area = usableSheet();
    if (const ZrDbObjectPointer<ZrDbViewport> now(m_viewport);
        !now || fills(*now, area) || !(area.width() > 0 && area.height() > 0))
        return;
    if (const ZrDbObjectPointer<ZrDbViewport> viewport(m_viewport, ZrDb::kForWrite); viewport) {
        viewport->setCenterPoint({(area.x0 + area.x1) / 2, (area.y0 + area.y1) / 2, 0});
        viewport->setWidth(area.width());
        viewport->setHeight(area.height());
    }
    followViewportEntities(); // at once: the sheet may be plotted next
}
