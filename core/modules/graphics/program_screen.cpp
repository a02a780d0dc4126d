/*
 * Lets modules regenerate the view, page long output and redraw part of a viewport. zredUpdate
 * turns two corners into pixels, keeps them inside the viewport's window and hands the display an
 * ordered rectangle; the other functions pass their call on.
 */
#include "modules/graphics/program_screen.h"

#include <algorithm>

#include "clipboard/clipboard_formats.h"
#include "display/ZrDisplay.h"
#include "regeneration/regenerate.h"
#include "runtime/resbuf.h"
#include "runtime/ZrPoint.h"
#include "throat/machine.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

void zds_regen()
{
    regenerate(What::View);
}

int zds_more(int lines)
{
    more(lines > 0);
    return ListStatus::Normal;
}

void zredQueueAutoRegen()
{
    queueRegenAndRgPend();
}

int zredUpdate(int number, const double* corner, const double* oppositeCorner)
{
    const ZrViewport* const viewport = findvport(number);
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!viewport || !display || !corner || !oppositeCorner)
        return ListStatus::Error;
    int left = 0, bottom = 0, right = 0, top = 0;
    viewport->windowBounds(left, bottom, right, top);
    const auto inWindow = [&](const double* place) {
        const ZrPoint<int> pixel = viewport->displayToPixel({place[0], place[1]});
        // In a window from 0 to 799 a corner at 900 becomes 799. std::clamp needs bounds in order:
        // left not above right, bottom not above top.
        return ZrPoint<int>{std::clamp(pixel.x, left, right), std::clamp(pixel.y, bottom, top)};
    };
    const ZrPoint<int> a = inWindow(corner), b = inWindow(oppositeCorner);
    // The corners may come in either order, so the smaller and the larger are picked on each axis.
    display->winRedraw(std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y));
    return ListStatus::Normal;
}

ZrString zredClipFormatName()
{
    return clipboardFormatName(ClipboardContent::Drawing);
}
