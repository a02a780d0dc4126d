/*
 * Takes pictures of the display, of one viewport or of a piece of one, and puts the window's
 * picture on the clipboard. The requests share one path: find the display and viewport, fit the
 * size to the shape of what is seen, redraw, then let the display render a preview that is
 * converted to an image. An empty image stands for failure throughout, so callers test for that
 * alone.
 */
#include "clipboard/screenshots.h"

#include <algorithm>
#include <memory>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "clipboard/message_names.h"
#include "display/preview_images.h"
#include "display/ZrDisplay.h"
#include "graphics/renderer.h"
#include "graphics/window.h"
#include "graphics/words.h"
#include "imaging/bitmap.h"
#include "viewports/current_paper.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"
#include "winemu/clipboard.h"
#include "winemu/memory.h"

// Keeps the shape of what is seen and shrinks to whichever side is tighter. Seen 1600 x 800 has
// the shape 2; wanted 1000 x 300 allows a width of min(1000, 2 * 300) = 600, so the result is 600
// x 300. Sides below 1 are raised to 1, which also avoids a division by zero.
ZrSize<int> zrediGetScreenShotSize(const ZrSize<int>& seen, const ZrSize<int>& wanted)
{
    constexpr int most = 6400;
    const double shape = static_cast<double>(std::max(seen.cx, 1)) / std::max(seen.cy, 1);
    const double width = std::min<double>(std::min(wanted.cx, most), shape * std::min(wanted.cy, most));
    return {std::max(static_cast<int>(width), 1), std::max(static_cast<int>(width / shape), 1)};
}

// Null: that of the display.
static const ComplexColor* colourOf(ZrGsBackground background, ComplexColor& colour)
{
    const ZrApColorSettings* const colours = ZrApAppImp::theApp()->getColorSettings();
    if (background == ZrGsBackground::AsItIs || !colours)
        return nullptr;
    const unsigned chosen = colours->getDwordProperty(
        background == ZrGsBackground::OfModel   ? InterfaceColour::ModelBackground
        : background == ZrGsBackground::OfSheet ? InterfaceColour::LayoutBackground
                                                : InterfaceColour::PreviewBackground);
    // The lowest byte is red: 0x0000FF gives 255, 0, 0. The result points to the caller's
    // variable, which must outlive the rendering.
    colour = ComplexColor::rgb(chosen & 0xFF, chosen >> 8 & 0xFF, chosen >> 16 & 0xFF);
    return &colour;
}

namespace
{
constexpr int wholeWindow = 0;

Imvel::Image imageOrNone(GenericBmpPreview* made)
{
    // Takes over the preview and frees it with the function that belongs to its class, once the
    // image has been made. Null is allowed and gives an empty image.
    const std::unique_ptr<GenericBmpPreview, void (*)(GenericBmpPreview*)> seen(made,
                                                                                DeleteGenericBmpPreviewClass);
    return seen ? imageOf(*seen) : Imvel::Image();
}
} // namespace

Imvel::Image zrgsGetScreenShot(int number, const ZrSize<int>& wanted, ZrGsBackground background)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    // For 0 and -1 this is the current viewport. Even a picture of the whole window needs one,
    // though it takes its size from the display.
    const ZrViewport* const viewport = number > wholeWindow ? findvport(number) : GetCurVP();
    if (!display || !viewport || number < -1 || wanted.cx < 1 || wanted.cy < 1)
        return {};
    // Stands before the redraw and lasts until the function returns, so it covers both the redraw
    // and the rendering.
    const TidyBackgroundScope tidy;
    display->ForceUpdateDisplay(true);
    ComplexColor colour;
    const ComplexColor* const behind = colourOf(background, colour);
    const bool isWhole = number == wholeWindow;
    const ZrSize<int> size =
        isWhole ? zrediGetScreenShotSize({display->width(), display->height()}, wanted)
                : zrediGetScreenShotSize({viewport->pixelWidth(), viewport->pixelHeight()}, wanted);
    return imageOrNone(
        isWhole ? display->RetrieveDwgBmpPreview(size.cx, size.cy, nullptr, behind)
                : display->RetrieveDwgBmpPreview(viewport->index(), size.cx, size.cy, nullptr, behind));
}

Imvel::Image zrgsGetScreenShotEx(int number, const ZrSize<int>& wanted, const PixelRect& piece)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    const ZrViewport* const viewport = number > wholeWindow ? findvport(number) : GetCurVP();
    // Unlike above, 0 is refused: a piece is measured in the pixels of one viewport.
    if (!display || !viewport || number == wholeWindow || number < -1 || piece.isEmpty() || wanted.cx < 1 ||
        wanted.cy < 1)
        return {};
    const TidyBackgroundScope tidy;
    display->ForceUpdateDisplay(true);
    const DisplayRect& seen = viewport->scale().window;
    const double pixel = viewport->scale().displayPerPixel;
    const auto unitAt = [&](int x, int y) {
        return viewport->cvdtsc({seen.xMin + x * pixel, seen.yMin + y * pixel});
    };
    // The piece includes its last pixel, so its far edge is where the next pixel starts, less one
    // unit. With 4 units to a pixel and the origin at 0, pixels 2 to 3 run from unit 8 to 16 - 1 =
    // 15.
    const ZrPoint<int> low = unitAt(piece.x1, piece.y1), high = unitAt(piece.x2 + 1, piece.y2 + 1);
    const int window[] = {low.x, low.y, high.x - 1, high.y - 1};
    const ZrSize<int> size = zrediGetScreenShotSize({piece.width(), piece.height()}, wanted);
    return imageOrNone(display->RetrieveDwgBmpPreview(viewport->index(), size.cx, size.cy, &window, nullptr));
}

Imvel::Image zrgsGetScreenShotForLayoutView()
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    // Asking for the window's own size keeps the scale at one to one up to the limit of 6400; a
    // larger window comes out smaller.
    return display ? zrgsGetScreenShot(wholeWindow, {display->width(), display->height()}) : Imvel::Image();
}

void copyLinkCmd()
{
    // Taken before the clipboard is opened, so that other programs are not shut out during the
    // rendering and a failure leaves the clipboard's contents alone.
    const Imvel::Image picture = zrgsGetScreenShotForLayoutView();
    if (picture.isEmpty() || !OpenClipboard(nullptr))
        return sayLine(Message::PictureNotCopied);
    EmptyClipboard();
    const std::vector<unsigned char> bitmap = zr::packedBitmap(picture);
    constexpr unsigned movable = 2;
    // A movable block is known by a handle, not an address: it has to be locked to be written and
    // unlocked before it is handed over. Once the clipboard has accepted it, the block belongs to
    // the clipboard and must not be freed here.
    const HGLOBAL block = GlobalAlloc(movable, bitmap.size());
    std::ranges::copy(bitmap, static_cast<unsigned char*>(GlobalLock(block)));
    GlobalUnlock(block);
    SetClipboardData(ClipboardFormat::Bitmap, block);
    CloseClipboard();
}
