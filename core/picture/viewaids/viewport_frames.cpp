/*
 * Draws the bands between tiles and the frame of the current viewport into one display segment for
 * each document. showViewportFrames collects the rectangles and outlines wanted now and compares
 * them with those in Frames, which describe the segment on display. Only when they differ does it
 * remove that segment and build another, so it is cheap to call before each picture.
 */
#include "viewaids/viewport_frames.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "display/clip_outline.h"
#include "display/ZrDisplay.h"
#include "graphics/window.h"
#include "viewaids/tile_bands.h"
#include "viewports/tiles.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr int kWholeWindow = 0;
constexpr ComplexColor kBlue(0xC2007FFF), kForeground = ComplexColor::index(7);
// Goes into the top byte and leaves the lowest one for an opacity from 0 to 255.
constexpr std::uint32_t kWithAlpha = 2u << 24;

// What the present segment was drawn from; 0 as segment means there is none.
struct Frames {
    std::vector<PixelRect> shown;                   // the last one is that of the current viewport
    std::vector<std::vector<ZrGePoint2d>> outlines; // in place of a rectangle
    bool isLayout = false;
    Vrel::Segment segment = 0;
};

PixelRect boundsOf(const ZrViewport& viewport)
{
    PixelRect bounds;
    viewport.windowBounds(bounds.x1, bounds.y1, bounds.x2, bounds.y2);
    return bounds;
}

// In a layout at most the current viewport, and nothing while the user works on the sheet itself.
// With several tiles, all of them and then the current one again: tiles A, B, C with B current
// give A, B, C, B. A single tile needs no frame, so the list stays empty.
std::vector<PixelRect> framed(const ZrViewport& current)
{
    std::vector<PixelRect> all;
    if (!isTileModeOn()) {
        if (current.isFloating() && current.isOnScreen())
            all.push_back(boundsOf(current));
    } else if (zredNumberOfViewports() > 1) {
        for (const ZrViewport* each = windlist; each; each = each->next())
            all.push_back(boundsOf(*each));
        all.push_back(boundsOf(current));
    }
    return all;
}

// So many pixels outside of the bounds; below 0 inside.
void addFrame(ZrDisplay& display, const PixelRect& bounds, int distance, ComplexColor colour,
              unsigned opacity)
{
    const int left = bounds.x1 - distance, bottom = bounds.y1 - distance;
    const int right = bounds.x2 + distance, top = bounds.y2 + distance;
    // The first corner comes again as the fifth point to close the frame.
    const int corners[] = {left, bottom, right, bottom, right, top, left, top, left, bottom};
    display.AddPolyline(kWholeWindow, 5, corners, colour, kFeedbackMode, VrelLineAttributes::hairline,
                        kWithAlpha | opacity);
}

// Expects each tile once, without the repeated current one.
void addBands(ZrDisplay& display, const std::vector<PixelRect>& tiles)
{
    for (const PixelStroke& each :
         tileBands(tiles, widthBetweenTiles(display), display.width(), display.height())) {
        const int ends[] = {each.x1, each.y1, each.x2, each.y2};
        display.AddPolyline(kWholeWindow, 2, ends, ComplexColor::rgb(each.grey, each.grey, each.grey),
                            kFeedbackMode, VrelLineAttributes::hairline, kWithAlpha | each.alpha);
    }
}

// The loop needs at least one corner, because the first is repeated to close it.
void addOutline(ZrDisplay& display, const std::vector<ZrGePoint2d>& loop)
{
    constexpr std::uint32_t wide = VrelLineAttributes::pointSize | 3, opaque = 2u << 24 | 255;
    std::vector<int> corners;
    for (const ZrGePoint2d& corner : loop)
        corners.insert(corners.end(), {static_cast<int>(corner.x), static_cast<int>(corner.y)});
    // The braces copy both numbers before the vector grows, so moving its storage does no harm.
    // Four corners become ten numbers, that is five points.
    corners.insert(corners.end(), {corners[0], corners[1]});
    display.AddPolyline(kWholeWindow, static_cast<int>(corners.size()) / 2, corners.data(), kForeground,
                        kFeedbackMode, wide, opaque);
}
} // namespace

void showViewportFrames(ZrDisplay& display)
{
    constexpr std::int64_t helper = 3; // draws for no object
    constexpr unsigned opaque = 255, glow[] = {39, 98, 177, 98, 39};
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || !windlist)
        return;
    Frames& frames = globals->part<Frames>();
    std::vector<PixelRect> wanted = framed(*windlist);
    const bool isLayout = !isTileModeOn();
    std::vector<std::vector<ZrGePoint2d>> outlines;
    if (isLayout && !wanted.empty())
        outlines = clipLoopsOf(*windlist);
    // Another current tile changes the last rectangle and so counts as a difference. The mode is
    // compared as well, since the same rectangle is drawn differently in a layout.
    if (wanted == frames.shown && outlines == frames.outlines && isLayout == frames.isLayout)
        return;
    // Has to happen before the assignment below, which forgets the segment's number.
    if (frames.segment)
        display.RemoveSegment(frames.segment, kFeedbackMode, Vrel::kDropHighlight);
    // The 0 holds if nothing is drawn below; otherwise the next call would remove the old segment
    // a second time.
    frames = {std::move(wanted), std::move(outlines), isLayout, 0};
    if (frames.shown.empty())
        return;
    display.OpenSegment(helper, kFeedbackMode, 0, 1, SegmentHints::Entity);
    // A clipped viewport is framed along its outlines instead of its bounds.
    if (!frames.outlines.empty()) {
        for (const std::vector<ZrGePoint2d>& loop : frames.outlines)
            addOutline(display, loop);
    } else if (isLayout) {
        // Three lines side by side, from the bounds outwards, make a frame three pixels wide.
        for (const int distance : {0, 1, 2})
            addFrame(display, frames.shown.back(), distance, kForeground, opaque);
    } else {
        // Leaves out the repeated current tile. The list is not empty here, so there is a last one
        // to leave out.
        addBands(display, {frames.shown.begin(), frames.shown.end() - 1});
        // Five lines from the bounds inwards; the third is the strongest, and the glow fades to
        // both sides.
        for (int i = 0; i < 5; ++i)
            addFrame(display, frames.shown.back(), -i, kBlue, glow[i]);
    }
    frames.segment = display.CloseSegment(kFeedbackMode);
}
