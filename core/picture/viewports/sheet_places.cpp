/*
 * Carries points between the display of a floating viewport and the sheet that it lies on. Both
 * directions rest on one mapping: the middle of the frame answers to the centre of the view, and
 * the frame's height over the view's is the scale. World points are projected by the floating
 * viewport before they are placed.
 */
#include "viewports/sheet_places.h"

#include "base/old_globals.h"
#include "database/layout/shown_places.h"
#include "database/open_objects.h"
#include "database/ZrDbViewport.h"
#include "viewports/layout_viewports.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

DisplayRect frameOnSheet(const ZrViewport& floating)
{
    const ViewportSettings& settings = floating.settings();
    return {settings.lowerLeft.x, settings.lowerLeft.y, settings.upperRight.x, settings.upperRight.y};
}

// The list has those first that were current last.
ZrViewport* viewportBehindSheet()
{
    if (ZrViewport* const made = viewportMadeOutOfSight())
        return made;
    // The head of the list is the sheet itself, so the search starts after it.
    ZrViewport* found = swinddata->next();
    while (found && !found->isOnScreen())
        found = found->next();
    return found;
}

double sizeOnSheet(const ZrViewport& floating)
{
    return frameOnSheet(floating).height() / floating.settings().view.height;
}

ZrGePoint2d onSheet(const ZrViewport& floating, const ZrGePoint2d& display)
{
    // With a frame round (10, 5), a view round (200, 100) and a scale of 0.05, the point (240,
    // 100) comes to (12, 5).
    return frameOnSheet(floating).centre() +
           (display - floating.settings().view.centre) * sizeOnSheet(floating);
}

ZrGePoint3d onSheet(const ZrViewport& floating, const ZrViewport& sheet, const ZrGePoint3d& world)
{
    const ZrGePoint3d seen = floating.cvwtd(world);
    const ZrGePoint2d place = onSheet(floating, {seen.x, seen.y});
    return sheet.cvdtw({place.x, place.y, 0});
}

bool isShownOnSheet(const ZrViewport& floating, const ZrGePoint3d& world)
{
    const ZrGePoint3d seen = floating.cvwtd(world);
    const ZrGePoint2d place = onSheet(floating, {seen.x, seen.y});
    // A viewport whose entity can't be opened shows nothing here.
    const ZrDbObjectPointer<ZrDbViewport> viewport(floating.vportEntityId());
    return viewport && zr::showsAll(*viewport, {{place.x, place.y, 0}});
}

ZrGePoint2d behindSheet(const ZrViewport& floating, const ZrGePoint2d& sheet)
{
    return floating.settings().view.centre +
           (sheet - frameOnSheet(floating).centre()) / sizeOnSheet(floating);
}
