/*
 * Turns a line of text into outlines in pixels, fills them by coverage and blends the colour into
 * a picture that may be transparent. Measuring and painting both go through loopsOf and boxOf, so
 * the box found from 0, 0 fits what is painted there. Painting then cuts the box to the picture
 * and gathers coverage for that area alone.
 */
#include "graphics/picture_text.h"

#include "fonts/ZrFontHandle.h"
#include "graphics/raster/coverage.h"

#include <algorithm>
#include <cmath>

namespace zr
{

namespace
{

using Loop = std::vector<ZrGePoint2d>;

std::vector<Loop> loopsOf(const wchar_t* text, const ZrFontHandle& font, double size, double x, double y)
{
    // The loops are in units of the em, so the tolerance is divided by the size: at 20 pixels it
    // is 0.005.
    constexpr double tolerance = 0.1; // pixels
    std::vector<Loop> all;
    for (; *text; ++text) {
        const Glyph& glyph = font.glyph(static_cast<char32_t>(*text));
        for (Loop& loop : glyph.loops(tolerance / size)) {
            for (ZrGePoint2d& p : loop)
                p = {x + p.x * size, y + p.y * size};
            all.push_back(std::move(loop));
        }
        x += glyph.advance * size;
    }
    return all;
}

PixelRect boxOf(const std::vector<Loop>& loops)
{
    // Begins inside out: without a single point left stays above right, and the box is empty.
    double left = 1e6, low = 1e6, right = -1e6, high = -1e6;
    for (const Loop& loop : loops)
        for (const ZrGePoint2d& p : loop) {
            left = std::min(left, p.x);
            low = std::min(low, p.y);
            right = std::max(right, p.x);
            high = std::max(high, p.y);
        }
    if (left > right)
        return {};
    const auto whole = [](double value) { return static_cast<int>(std::clamp(value, -1e6, 1e6)); };
    // Both ends of the box lie inside, hence the 1 taken off: 2.3 to 5.0 gives the pixels 2 to 4.
    return {whole(std::floor(left)), whole(std::floor(low)), whole(std::ceil(right)) - 1,
            whole(std::ceil(high)) - 1};
}

// Lays a colour over another one that may be transparent itself.
Imvel::ImagePixel over(Imvel::ImagePixel below, Imvel::ImagePixel above, unsigned covered)
{
    // An opaque colour that covers 128 of an opaque pixel gets alpha 128 and leaves a rest of 127,
    // so the sum stays 255.
    const unsigned alpha = (above >> 24) * covered / 255, rest = (below >> 24) * (255 - alpha) / 255;
    const unsigned sum = alpha + rest;
    if (sum == 0)
        return below;
    Imvel::ImagePixel mixed = sum << 24;
    for (const int shift : {0, 8, 16})
        mixed |= ((above >> shift & 0xFF) * alpha + (below >> shift & 0xFF) * rest + sum / 2) / sum << shift;
    return mixed;
}

} // namespace

void paintText(Imvel::Image& image, const wchar_t* text, const ZrFontHandle& font, double size, double x,
               double y, Imvel::ImagePixel colour)
{
    // Written as a negation so that a size that isn't a number is turned away too.
    if (!(size > 0) || !std::isfinite(size + x + y))
        return;
    const auto loops = loopsOf(text, font, size, x, y);
    const PixelRect area = boxOf(loops).intersected({0, 0, image.width() - 1, image.height() - 1});
    if (area.isEmpty())
        return;
    Coverage coverage(area);
    for (const Loop& loop : loops) {
        // Begins at the last point, so that the first edge closes the loop.
        ZrGePoint2d from = loop.back();
        for (const ZrGePoint2d& to : loop) {
            coverage.addEdge(from.x, from.y, to.x, to.y);
            from = to;
        }
    }
    const auto covered = coverage.finish();
    std::size_t at = 0;
    for (int row = area.y1; row <= area.y2; ++row)
        for (int column = area.x1; column <= area.x2; ++column, ++at)
            if (covered[at])
                image.row(row)[column] = over(image.row(row)[column], colour, covered[at]);
}

PixelRect inkBox(const wchar_t* text, const ZrFontHandle& font, double size)
{
    return size > 0 && std::isfinite(size) ? boxOf(loopsOf(text, font, size, 0, 0)) : PixelRect();
}

} // namespace zr
