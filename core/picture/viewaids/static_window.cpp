/*
 * Covers the sheet of the current viewport around a window with four rectangles. Their colour is
 * derived from the viewport's background, so that they stand out from it whether it is dark or
 * light. Without a current viewport, or with both corners the same, there are none.
 */
#include "viewaids/static_window.h"

#include <numeric>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "viewaids/viewport_colours.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
// Lighter than a dark background, darker than a light one.
ComplexColor shadeOf(unsigned background)
{
    // A grey of 128 gives 3 * 128 * 128 = 49152 and still counts as dark; 129 is light. Black
    // becomes 63 and white 216, as fractions are cut off.
    constexpr int darkest = 49153; // sum of squares
    const int parts[] = {static_cast<int>(background & 0xFF), static_cast<int>(background >> 8 & 0xFF),
                         static_cast<int>(background >> 16 & 0xFF)};
    const bool isDark = std::inner_product(parts, parts + 3, parts, 0) < darkest;
    const auto shaded = [=](int part) {
        return static_cast<int>(isDark ? part + (255 - part) * 0.25 : part * 0.85);
    };
    return ComplexColor::rgb(shaded(parts[0]), shaded(parts[1]), shaded(parts[2]));
}
} // namespace

std::vector<OverlayPicture::Area> shadeAround(const ZrGePoint2d& from, const ZrGePoint2d& to)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || from == to)
        return {};
    const DisplayRect& all = viewport->scale().sheet;
    const double left = std::min(from.x, to.x), right = std::max(from.x, to.x);
    const double low = std::min(from.y, to.y), high = std::max(from.y, to.y);
    constexpr int half = 128, whole = 255;
    const ComplexColor colour = shadeOf(backgroundFor(colourContext(*viewport)));
    const int cover = viewport->isPaperspace() ? half : whole; // the edge of the paper is still seen
    const auto shade = [&](double x1, double y1, double x2, double y2) {
        return OverlayPicture::Area{{{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}}, colour, cover, false, false};
    };
    // The sides take the full height, the other two only the width between them. None overlap,
    // else the half covering shade would be doubled at the corners.
    return {shade(all.xMin, all.yMin, left, all.yMax), shade(right, all.yMin, all.xMax, all.yMax),
            shade(left, all.yMin, right, low), shade(left, high, right, all.yMax)};
}
