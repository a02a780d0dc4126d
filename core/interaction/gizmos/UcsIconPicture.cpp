/*
 * Draws its icon from what ucs holds at the time.
 */
#include "gizmos/UcsIconPicture.h"

#include "viewaids/icon_bits.h"

void UcsIconPicture::viewportDraw(ZrGiViewportDraw* draw)
{
    drawIcon(ucs, IconView::AtOrigin, *draw);
}
