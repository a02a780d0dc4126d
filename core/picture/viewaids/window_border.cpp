/*
 * Keeps width, colour and segment of a border for each document. showWindowBorder stores what is
 * wanted and lets drawWindowBorder replace the segment; as that one works from the stored values
 * alone, it can also be called by itself when the size has changed.
 */
#include "viewaids/window_border.h"

#include <algorithm>

#include "application/ZrDocGlobals.h"
#include "display/display_services.h"
#include "display/ZrDisplay.h"
#include "gi/colour.h"

namespace
{
struct WindowBorder {
    int width = 0; // pixels
    ComplexColor colour;
    Vrel::Segment segment = 0;
};

} // namespace

bool showWindowBorder(bool on, const ZrCmEntityColor& colour)
{
    constexpr float usualWidth = 6;
    ZrDocGlobals* const globals = GetDocGlobals();
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!globals || !display)
        return false;
    WindowBorder& border = globals->part<WindowBorder>();
    // Cut to whole pixels: a scaling of 1.25 gives 7.5 and so 7. A width of 0 makes the drawing
    // below only remove the old border.
    border.width = on ? static_cast<int>(zredGetDpiScalingValue() * usualWidth) : 0;
    border.colour = ComplexColor(colour.getRGBM());
    drawWindowBorder(*display);
    display->UpdateDisplay();
    return true;
}

// Frames of one pixel, the outermost and innermost ones faint.
void drawWindowBorder(ZrDisplay& display)
{
    constexpr int wholeWindow = 0;
    constexpr std::int64_t helper = 2; // draws for no object
    constexpr std::uint32_t withAlpha = 2u << 24;
    constexpr std::uint32_t opacities[] = {51, 128, 230};
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals)
        return;
    WindowBorder& border = globals->part<WindowBorder>();
    if (border.segment)
        display.RemoveSegment(border.segment, kFeedbackMode, Vrel::kDropHighlight);
    // Cleared before the return below, so that a removed segment is not removed again.
    border.segment = 0;
    int x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    if (border.width < 1 || !display.GetViewportScreenBounds(wholeWindow, x1, y1, x2, y2))
        return;
    display.OpenSegment(helper, kFeedbackMode, 0, 1, SegmentHints::Entity);
    for (int i = 0; i < border.width; ++i) {
        // Distance to the nearer side of the border, at most 2 to stay within the opacities. A
        // width of 6 gives 0, 1, 2, 2, 1, 0, hence 51, 128, 230, 230, 128, 51.
        const int fromEdge = std::min({i, border.width - 1 - i, 2});
        const int frame[] = {x1 + i, y1 + i, x2 - i, y1 + i, x2 - i, y2 - i, x1 + i, y2 - i, x1 + i, y1 + i};
        display.AddPolyline(wholeWindow, 5, frame, border.colour, kFeedbackMode, VrelLineAttributes::hairline,
                            withAlpha | opacities[fromEdge]);
    }
    border.segment = display.CloseSegment(kFeedbackMode);
}
