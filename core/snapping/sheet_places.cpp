/*
 * Maps points between the view of a floating viewport and its frame on the sheet, scaling about
 * the two centres by the ratio of their heights. onSheet and behindSheet undo each other; the
 * overload for world points projects through the floating viewport first.
 */
#include "snapping/private/sheet_places.h"

#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
DisplayRect frameOf(const ZrViewport& floating)
{
    const ViewportSettings& settings = floating.settings();
    return {settings.lowerLeft.x, settings.lowerLeft.y, settings.upperRight.x, settings.upperRight.y};
}
} // namespace

ZrGePoint2d onSheet(const ZrViewport& floating, const ZrGePoint2d& display)
{
    const DisplayRect frame = frameOf(floating);
    const pview& view = floating.settings().view;
    // With a frame 100 high and a view 50 high, a point 10 from the view's centre lands 20 from
    // the frame's. The view's height must not be 0.
    return frame.centre() + (display - view.centre) * (frame.height() / view.height);
}

ZrGePoint3d onSheet(const ZrViewport& floating, const ZrViewport& sheet, const ZrGePoint3d& world)
{
    const ZrGePoint3d seen = floating.cvwtd(world);
    const ZrGePoint2d place = onSheet(floating, {seen.x, seen.y});
    return sheet.cvdtw({place.x, place.y, 0});
}

ZrGePoint2d behindSheet(const ZrViewport& floating, const ZrGePoint2d& sheet)
{
    const DisplayRect frame = frameOf(floating);
    const pview& view = floating.settings().view;
    // The same ratio upside down: 20 on the sheet become 10 in the view.
    return view.centre + (sheet - frame.centre()) * (view.height / frame.height());
}
