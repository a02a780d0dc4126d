/*
 * Refreshes the window with its cube hidden, scales the frame down and stores it in the drawing as
 * a PNG. The order matters: the pixels are read only after the refresh and while the cube is still
 * hidden. Width and height shrink by the same factor, and nothing is enlarged.
 */
#include "files/thumbnail.h"

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "display/ZrDisplay.h"
#include "documents/document_services.h"
#include "dragging/view_navigation.h"
#include "imaging/image.h"
#include "regeneration/unseen_views.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

int getPreviewSize(int most)
{
    constexpr int sizes[] = {64, 128, 256, 512, 1024, 1440, 1600, 1920, 2560}, usual = 256;
    const int chosen = getSysVarInt(L"THUMBSIZE");
    // THUMBSIZE is an index into the table: 3 gives 512, while 9 or -1 falls back to 256. The
    // caller's limit cuts last.
    const bool isKnown = chosen >= 0 && chosen < static_cast<int>(std::size(sizes));
    return std::min(isKnown ? sizes[chosen] : usual, most);
}

void keepThumbnail(ZrDbDatabase* drawing)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (drawing != curDwg || !display || previewGetSaveMode() == kNoPreview)
        return;
    drawUnseenViews();
    const OrbitronVisibleOverride cube(NavigationScope::AllViewports);
    constexpr bool repaintsAll = false; // only the cube has gone
    display->ForceUpdateDisplay(repaintsAll);
    int width = 0, height = 0;
    const std::uint32_t* const pixels = display->pixels(width, height);
    if (!pixels || width < 1 || height < 1)
        return;
    const Imvel::Image whole = zr::imageFromFrame(pixels, width, height, width);
    constexpr int large = 512, small = 180; // no file grows by a whole screen
    const bool isPlan = GetCurVP() && !VsUtil::showsBodies(GetCurVP());
    const int most = isPlan && !getSysVarInt(L"THUMBSIZE2D") ? small : large;
    // A 2048 by 1024 frame with a size of 512 gets the scale 0.25 and becomes 512 by 256; a very
    // narrow one keeps at least one pixel.
    const double scale = std::min(1.0, static_cast<double>(getPreviewSize(most)) / std::max(width, height));
    drawing->setThumbnail(zr::encodePng(zr::resampled(whole, std::max(1, static_cast<int>(width * scale)),
                                                      std::max(1, static_cast<int>(height * scale)))));
}
