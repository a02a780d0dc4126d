/*
 * Hands out a viewport's data as plain values and answers questions about its rectangle.
 * zredGetViewportData copies view, scale and pixel bounds into one structure, and
 * zredGetViewportBoundsInWCS turns the corners of what is seen into world points. The CVPorts
 * functions build on GdiViewport, which flips the window's bounds to rows that go down; the
 * intersection and pixel tests both use that rectangle.
 */
#include "viewports/viewport_info.h"

#include <cmath>

#include "application/current_drawing.h"
#include "display/CiRect.h"
#include "display/pixel_conversions.h"
#include "graphics/window.h"
#include "runtime/ZrPoint.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"

bool zredGetViewportData(const void* handle, ZREDVIEWPORTINFO* info)
{
    if (!handle || !info)
        return false;
    // The handle is taken to be a ZrViewport without a check of its type, so callers must pass a
    // pointer to one.
    const auto& viewport = *static_cast<const ZrViewport*>(handle);
    const ViewScale& scale = viewport.scale();
    const pview view = viewport.to_pview();
    int left = 0, bottom = 0, right = 0, top = 0;
    viewport.windowBounds(left, bottom, right, top);
    // Lengths of the sheet are rounded to whole units, not cut off: 2.4 in display coordinates at
    // 4 units each is 9.6 and gives 10.
    const auto units = [&](double length) { return std::llround(length * scale.unitsPerDisplay); };
    *info = {.pixelsPerUnit = {1 / scale.displayPerPixel, 1 / scale.displayPerPixel},
             .keptXMin = scale.margin.xMin,
             .keptXMax = scale.margin.xMax,
             .keptYMin = scale.margin.yMin,
             .keptYMax = scale.margin.yMax,
             .windowNumber = viewport.windowNumber(),
             .index = static_cast<std::int16_t>(viewport.index()),
             .height = view.height,
             .centre = {view.centre.x, view.centre.y},
             .sheetXMin = scale.sheet.xMin,
             .sheetXMax = scale.sheet.xMax,
             .sheetYMin = scale.sheet.yMin,
             .sheetYMax = scale.sheet.yMax,
             .xMin = scale.window.xMin,
             .xMax = scale.window.xMax,
             .yMin = scale.window.yMin,
             .yMax = scale.window.yMax,
             .unitsPerDisplay = scale.unitsPerDisplay,
             .aspectRatio = viewport.settings().aspectRatio,
             .left = left,
             .bottom = bottom,
             .right = right,
             .top = top,
             .sheetWidth = units(scale.sheet.width()),
             .sheetHeight = units(scale.sheet.height()),
             .pixelWidth = viewport.pixelWidth(),
             .pixelHeight = viewport.pixelHeight(),
             .direction = view.direction,
             .number = viewport.windowNumber()};
    return true;
}

bool zredGetViewportBoundsInWCS(ZrGePoint3d& lowerLeft, ZrGePoint3d& upperRight, ZrGePoint3d& upperLeft,
                                ZrGePoint3d& lowerRight)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return false;
    // The corners are those of the display rectangle at depth 0. When the view leans, the four
    // world points lie in a plane that leans with it, so upper and lower can't be told from world
    // y alone.
    const DisplayRect& seen = viewport->scale().window;
    lowerLeft = viewport->cvdtw({seen.xMin, seen.yMin, 0});
    upperRight = viewport->cvdtw({seen.xMax, seen.yMax, 0});
    upperLeft = viewport->cvdtw({seen.xMin, seen.yMax, 0});
    lowerRight = viewport->cvdtw({seen.xMax, seen.yMin, 0});
    return true;
}

CiRect CVPorts::GdiViewport(const ZrViewport* viewport)
{
    const ZrViewport* const asked = viewport ? viewport : GetCurVP();
    int left = 0, bottom = 0, right = 0, top = 0;
    if (asked)
        asked->windowBounds(left, bottom, right, top);
    // Top and bottom are converted each by itself and keep their names: with rows going down, top
    // becomes the smaller number, which the comparisons in IntersectViewport rely on.
    return {left, WinNormalizeY(top), right, WinNormalizeY(bottom)};
}

bool CVPorts::IntersectViewport(const CiRect& area, const ZrViewport* viewport)
{
    const CiRect own = GdiViewport(viewport);
    // Edges count as inside: an area that ends at column 100 meets a viewport that begins at
    // column 100.
    return area.left <= own.right && area.right >= own.left && area.top <= own.bottom &&
           area.bottom >= own.top;
}

bool CVPorts::InViewport(const ZrPoint<int>& pixel, const ZrViewport* viewport)
{
    // A single pixel is an area whose opposite edges coincide; this works because the comparison
    // includes the edges.
    return IntersectViewport({pixel.x, pixel.y, pixel.x, pixel.y}, viewport);
}
