/*
 * Paints an image by going through the pixels of its frame and mapping the middle of each back to
 * the unit square of the image. A level of fitting size is chosen first, then each pixel is
 * sampled, adapted to the ground and laid over what is there. Upright images at their own size
 * take a shorter way and are copied row by row.
 */
#include "graphics/paint/area.h"

#include "graphics/raster/spans.h"

#include <algorithm>
#include <cmath>

namespace zr
{

namespace
{

std::uint32_t sample(const PixelLevel& level, double u, double v, bool isSmooth)
{
    const auto at = [&](int x, int y) {
        x = std::clamp(x, 0, level.width - 1);
        y = std::clamp(y, 0, level.height - 1);
        return level.pixels[static_cast<std::size_t>(y) * static_cast<std::size_t>(level.width) +
                            static_cast<std::size_t>(x)];
    };
    const double x = u * level.width, y = v * level.height;
    if (!isSmooth)
        return at(static_cast<int>(std::floor(x)), static_cast<int>(std::floor(y)));
    // Source pixels have their middles at halves: x = 2.75 lies a quarter of the way from column 2
    // to column 3, so left is 2 and partX 64. Neighbours beyond the edge repeat the edge.
    const double left = std::floor(x - 0.5), top = std::floor(y - 0.5);
    const int column = static_cast<int>(left), row = static_cast<int>(top);
    const auto partX = static_cast<std::uint32_t>((x - 0.5 - left) * 256),
               partY = static_cast<std::uint32_t>((y - 0.5 - top) * 256);
    return between(between(at(column, row), at(column + 1, row), partX),
                   between(at(column, row + 1), at(column + 1, row + 1), partX), partY);
}

// The colours above are multiplied by their own alpha already.
std::uint32_t layOver(std::uint32_t below, std::uint32_t above, int alpha)
{
    if (above == 0)
        return below;
    // Opacity out of 255 * 255. Only full opacity replaces the pixel below outright.
    const int hidden = static_cast<int>(above >> 24) * alpha;
    if (hidden == 255 * 255)
        return above;
    std::uint32_t result = 0xFF000000;
    for (const int shift : {0, 8, 16}) {
        const int own = above >> shift & 0xFF, under = below >> shift & 0xFF;
        // Still 255 times too large, for one rounding at the end. Half transparent white (128 of
        // 128) over white: 128 * 255 + 255 * 32385 / 255 = 65025, which gives 255 again.
        const int sum = own * alpha + under * (255 * 255 - hidden) / 255;
        result |= static_cast<std::uint32_t>(std::min((sum + 127) / 255, 255)) << shift;
    }
    return result;
}

// Pixel beside pixel, from a place in the source on.
void copyRow(std::uint32_t* row, int from, int to, const PixelLevel& source, double u, double v)
{
    // One source line serves the whole row, and the column moves on by one for each pixel; the
    // bounds catch what rounding puts just outside.
    const int line = std::clamp(static_cast<int>(std::floor(v * source.height)), 0, source.height - 1);
    const std::uint32_t* const pixels =
        source.pixels.data() + static_cast<std::size_t>(line) * static_cast<std::size_t>(source.width);
    int column = static_cast<int>(std::floor(u * source.width));
    for (int x = from; x <= to; ++x, ++column) {
        const std::uint32_t pixel = pixels[std::clamp(column, 0, source.width - 1)];
        row[x] = pixel >> 24 == 255 ? pixel : layOver(row[x], pixel, 255);
    }
}

} // namespace

Loops frameOf(const ImageRecord& image)
{
    if (!image.contours.counts.empty())
        return image.contours;
    return Loops{{0, 0, 1, 0, 1, 1, 0, 1}, {4}}.mapped(image.toLogical);
}

void paintImage(FrameBuffer& picture, const PixelRect& clip, const ImageRecord& image, const Affine& toPixels,
                const ImageLook& look)
{
    const Affine place = toPixels.after(image.toLogical);
    if (place.area() == 0 || !place.isFinite())
        return;
    const Affine back = place.inverse();

    // The first level whose pixels are not much smaller than those of the screen.
    const double across = std::hypot(back.xx, back.xy), down = std::hypot(back.yx, back.yy);
    const std::vector<PixelLevel>& levels = image.picture->levels;
    std::size_t level = 0;
    // Source pixels for each screen pixel. A level 1000 wide shown on 400 pixels has 2.5, so the
    // next one is tried; at 500 wide it has 1.25 and stays.
    while (level + 1 < levels.size() && across * levels[level].width > 1.5 &&
           down * levels[level].height > 1.5)
        ++level;
    const PixelLevel& source = levels[level];
    // Pixel by pixel it stays sharp, and the same wherever it stands.
    const auto isOne = [](double length) { return std::abs(length - 1) < 0.01; };
    const bool isSmooth = image.isSmooth && !(isOne(std::abs(back.xx) * source.width) &&
                                              isOne(std::abs(back.yy) * source.height));

    const bool isAsInFile =
        look.alpha == 255 && look.strength >= 1 && !(image.picture->isInk && look.ground.isDark);
    // Upright, and from end to end as large as the screen shows it, it is copied.
    const auto isExact = [](double length, int pixels) { return std::abs(length - 1) * pixels < 0.5; };
    // The error summed over the whole length must stay below half a pixel: 2000 pixels allow a
    // factor of 1.0002 but not 1.0003. Columns only count upwards, so a mirrored x is not copied,
    // while each row finds its own line and y may run either way.
    const bool isCopied = !isSmooth && isAsInFile && image.contours.counts.empty() && back.xy == 0 &&
                          back.yx == 0 && back.xx > 0 && isExact(back.xx * source.width, source.width) &&
                          isExact(std::abs(back.yy) * source.height, source.height);
    const auto isInside = [&](double u, double v) { return u >= 0 && u < 1 && v >= 0 && v < 1; };
    const Loops frame = frameOf(image).mapped(toPixels);
    forEachSpan(clip, frame.xy, frame.counts, [&](int x1, int x2, int y) {
        auto* row = picture.row(y);
        PictureGround ground = look.ground;
        if (isCopied)
            return copyRow(row, std::max(x1, clip.x1), std::min(x2, clip.x2), source,
                           back.atX(std::max(x1, clip.x1) + 0.5, y + 0.5), back.atY(x1 + 0.5, y + 0.5));
        for (int x = std::max(x1, clip.x1); x <= std::min(x2, clip.x2); ++x) {
            const double u = back.atX(x + 0.5, y + 0.5), v = back.atY(x + 0.5, y + 0.5);
            // Contours may reach beyond the image, where there is nothing to show.
            if (!image.contours.counts.empty() && !isInside(u, v))
                continue;
            const std::uint32_t pixel = sample(source, u, v, isSmooth);
            // Must be asked before the pixel is overwritten.
            ground.isBare = (row[x] & 0xFFFFFF) == ground.background;
            row[x] = layOver(row[x], image.picture->shown(pixel, ground, look.strength), look.alpha);
        }
    });
}

} // namespace zr
