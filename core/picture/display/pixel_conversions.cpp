/*
 * Converts points between window pixels, the logical units of a viewport's sheet and world
 * coordinates, going by way of the viewport's display coordinates. Functions that take host rows
 * flip them with WinNormalizeY and then do as the others do, while worldToGdi flips the row last.
 * The pan functions build on this: pan_to_point finds where a point falls and how far it is off,
 * and force_pan_pixel turns that way into a new view centre.
 */
#include "display/pixel_conversions.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "display/ZrDisplay.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
const ZrViewport* viewportOf(int number)
{
    return number ? findvport(number) : GetCurVP();
}
} // namespace

int WinNormalizeY(int y)
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    // The flip undoes itself: with a height of 600, row 0 becomes 599 and row 599 becomes 0.
    // Without a display the row stays as it is.
    return display ? display->height() - 1 - y : y;
}

bool CCvPixel::worldToPixel(int number, const ZrGePoint3d& world, ZrPoint<int>& pixel)
{
    const ZrViewport* const viewport = viewportOf(number);
    if (!viewport)
        return false;
    const ZrGePoint3d display = viewport->cvwtd(world);
    pixel = viewport->displayToPixel({display.x, display.y});
    return true;
}

bool CCvPixel::pixelToWorld(int number, const ZrPoint<int>& pixel, ZrGePoint3d& world)
{
    const ZrViewport* const viewport = viewportOf(number);
    if (!viewport)
        return false;
    const ZrGePoint3d local = viewport->cvuvtl(viewport->pixelToDisplay(pixel));
    cvltw(local.data(), world.data());
    return true;
}

void CCvPixel::LogicalToPixel(ZrPoint<int>& logical, int height, int number)
{
    if (const ZrViewport* const viewport = viewportOf(number))
        logical = viewport->displayToPixel(viewport->cvsctd(logical));
    if (height)
        logical.y = height - logical.y;
}

void CCvPixel::WorldToLogical(const ZrViewport* viewport, const ZrGePoint3d& world, ZrPoint<int>& logical)
{
    if (!viewport)
        return;
    const ZrGePoint3d display = viewport->cvwtd(world);
    logical = viewport->cvdtsc({display.x, display.y});
}

int CCvPixel::pixelToWorld(const ZrPoint<int>& pixel, ZrGePoint3d& world, int otherwise)
{
    const ZrPoint<int> up{pixel.x, WinNormalizeY(pixel.y)};
    // whichwind gets the flipped row, as does the conversion below.
    const ZrViewport* const under = workingInPaperSpace() ? GetCurVP() : whichwind(up.x, up.y);
    const int number = under ? under->windowNumber() : otherwise;
    // The number is tested first, since 0 would make the other overload take the current viewport
    // instead of failing.
    return number && pixelToWorld(number, up, world) ? number : 0;
}

bool CCvPixel::pixelToLocal(const ZrPoint<int>& pixel, ZrGePoint3d& local)
{
    const ZrViewport* const viewport = GetCurVP();
    if (viewport)
        local = viewport->cvuvtl(viewport->pixelToDisplay({pixel.x, WinNormalizeY(pixel.y)}));
    return viewport;
}

bool CCvPixel::worldToGdi(const ZrGePoint3d& world, ZrPoint<int>& pixel)
{
    if (!worldToPixel(0, world, pixel))
        return false;
    pixel.y = WinNormalizeY(pixel.y);
    return true;
}

ZrPoint<int> pan_to_point(const ZrGePoint3d& world)
{
    const ZrViewport* const viewport = GetCurVP();
    ZrPoint<int> pixel;
    if (!viewport || !CCvPixel::worldToPixel(0, world, pixel))
        return {};
    PixelRect shown;
    viewport->windowBounds(shown.x1, shown.y1, shown.x2, shown.y2);
    // Works on one axis at a time, so a point that is only too far right moves only sideways. With
    // bounds 0 to 799, place 900 gives 399 - 900 = -501, and place 500 gives 0.
    const auto way = [](int place, int least, int greatest) {
        return place < least || place > greatest ? (least + greatest) / 2 - place : 0;
    };
    const ZrPoint<int> shift{way(pixel.x, shown.x1, shown.x2), way(pixel.y, shown.y1, shown.y2)};
    if (shift != ZrPoint<int>())
        force_pan_pixel(shift.x, shift.y);
    return shift;
}

void force_pan_pixel(int dx, int dy)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return;
    pview view = viewport->to_pview();
    const double unit = viewport->scale().displayPerPixel;
    // The centre goes against the shift, as the picture slides the other way. A dx of -501 at 0.5
    // units a pixel moves the centre by +250.5.
    view.centre -= ZrGeVector2d(dx * unit, dy * unit);
    cviewrest(&view);
}
