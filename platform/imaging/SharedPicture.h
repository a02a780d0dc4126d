// A picture as it is painted: in sizes each half as large as the one before, so that painting takes no longer
// for large ones. All views that show it share it.
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <vector>

namespace zr
{

// Rows from the topmost one down, 0xAARRGGBB with colours multiplied by their alpha.
struct PixelLevel {
    int width = 0, height = 0;
    std::vector<std::uint32_t> pixels;
};

// In pixels, where all of the page is so many of them wide.
struct PagePart {
    int pageWidth, left, top, width, height;
};

struct SharedPicture {
    double width = 0, height = 0; // of the original: pixels, or points (1/72 inch) of a page
    int turn = 1;                 // of its pixels: see turnOfPhoto
    std::vector<PixelLevel> levels;
    bool isInk = false;     // without its paper
    bool isArtwork = false; // ink whose colours count, such as photos: more than lines and words
    // Sharper than these levels; empty: it can't be painted. Null: there is nothing sharper.
    std::function<PixelLevel(const PagePart&)> paintPart;
    bool isOfPixels = false; // 1, 2, 3 ... of them fall together in parts

    std::size_t bytes() const;
    std::uint32_t onDark(std::uint32_t pixel) const; // how ink is shown on a dark background
    // Below a strength of 1 a pixel is paler, towards the background 0x00RRGGBB.
    std::uint32_t shown(std::uint32_t pixel, bool isInkOnDark, double strength,
                        std::uint32_t background) const;
};

// Pixels, as they lie in a level
inline std::uint32_t withOtherTone(std::uint32_t pixel) // light and dark change places, red stays red
{
    const std::uint32_t red = pixel >> 16 & 0xFF, green = pixel >> 8 & 0xFF, blue = pixel & 0xFF;
    const std::uint32_t added = (pixel >> 24) - std::min({red, green, blue}) - std::max({red, green, blue});
    return (pixel & 0xFF000000) | (red + added) << 16 | (green + added) << 8 | (blue + added);
}
inline std::uint32_t onWhitePaper(std::uint32_t pixel)
{
    return pixel + (255 - (pixel >> 24)) * 0x01010101u;
}
inline std::uint32_t SharedPicture::onDark(std::uint32_t pixel) const
{
    return isArtwork ? onWhitePaper(pixel) : withOtherTone(pixel);
}
inline std::uint32_t between(std::uint32_t a, std::uint32_t b, std::uint32_t part) // of 256
{
    constexpr std::uint32_t half = 0x00FF00FF; // two channels are mixed in each half of a word
    const std::uint32_t rest = 256 - part;
    return (((a & half) * rest + (b & half) * part) >> 8 & half) |
           (((a >> 8 & half) * rest + (b >> 8 & half) * part) & ~half);
}
// What was opaque still hides what lies below. Plots leave out the white paper that colours have on a dark
// background: it hides no more than it must.
inline std::uint32_t SharedPicture::shown(std::uint32_t pixel, bool isInkOnDark, double strength,
                                          std::uint32_t background) const
{
    if (strength >= 1)
        return isInkOnDark ? onDark(pixel) : pixel;
    constexpr std::uint32_t opaque = 255, whole = 256;
    const auto part = static_cast<std::uint32_t>(strength * whole + 0.5);
    const std::uint32_t own = isInkOnDark && !isArtwork ? withOtherTone(pixel) : pixel, alpha = own >> 24,
                        ground = between(0, opaque << 24 | background, alpha + alpha / opaque),
                        pale = between(ground, own, part);
    return isInkOnDark && isArtwork ? between(pale, onWhitePaper(pale), part) : pale;
}
inline std::uint32_t withoutAlpha(std::uint32_t multiplied)
{
    constexpr std::uint32_t opaque = 255;
    const std::uint32_t alpha = multiplied >> 24;
    if (alpha == 0 || alpha == opaque)
        return multiplied;
    std::uint32_t colour = alpha << 24;
    for (const int shift : {16, 8, 0})
        colour |= std::min(opaque, ((multiplied >> shift & 255) * opaque + alpha / 2) / alpha) << shift;
    return colour;
}

PixelLevel halved(const PixelLevel& from, bool isInk); // each pixel is the mean of four
void addSmallerLevels(SharedPicture& picture);

} // namespace zr
