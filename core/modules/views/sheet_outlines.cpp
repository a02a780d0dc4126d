/*
 * Answers two questions about the layout in front by way of screen pixels: which floating
 * viewports lie under a point, and what outline a clipping object leaves. Both rely on swinddata
 * for the conversions, so the results depend on how the sheet is displayed at the moment.
 */
#include "modules/views/sheet_outlines.h"

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/ZrDbLayoutManager.h"
#include "display/clip_outline.h"
#include "runtime/ZrPoint.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

Zorv::ErrorStatus pointInViewports(const ZrGePoint3d& point, ZrArray<ZrDbObjectId>& viewports)
{
    if (!curDwg || isTileModeOn())
        return Zorv::eNotApplicable;
    const ZrGePoint3d place = swinddata->cvwtd(point);
    const ZrPoint<int> pixel = swinddata->displayToPixel({place.x, place.y});
    // The caller's array may already hold ids, so success is judged by growth: from 2 to 3 is eOk,
    // while staying at 2 is eNotApplicable.
    const int before = viewports.length();
    for (const ZrViewport* each = windlist; each; each = each->next())
        if (each->isFloating() && each->isOnScreen() && each->PointInViewport(pixel.x, pixel.y))
            viewports.append(each->vportEntityId());
    return viewports.length() > before ? Zorv::eOk : Zorv::eNotApplicable;
}

Zorv::ErrorStatus getClipBoundaryElaboration(ZrDbObjectId clip, ZrArray<ZrGePoint2d>& outline)
{
    // Emptied before the first test, so a failure never leaves an older outline in it.
    outline = {};
    const ZrDbObjectId clipped = zrdbLayoutManager()->getNonRectVPIdFromClipId(clip);
    if (clipped.isNull())
        return Zorv::eWrongKind;
    // Null if no viewport is found for the id; that then counts as having no loops.
    const ZrViewport* const viewport = findvport(clipped);
    const std::vector<std::vector<ZrGePoint2d>> loops =
        viewport ? clipLoopsOf(*viewport) : std::vector<std::vector<ZrGePoint2d>>();
    if (loops.empty())
        return Zorv::eNotApplicable;
    // Fractions of a pixel are cut off before converting back: 10.9 becomes 10.
    for (const ZrGePoint2d& pixel : loops.front())
        outline.append(swinddata->pixelToDisplay({static_cast<int>(pixel.x), static_cast<int>(pixel.y)}));
    return Zorv::eOk;
}
