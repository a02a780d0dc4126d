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

// What a pixel is laid on.
struct PictureGround {
    std::uint32_t background = 0; // 0x00RRGGBB
    bool isDark = false;
    bool isBare = true; // else something else lies there already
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
    // Below a strength of 1 a pixel is paler, towards the background.
    std::uint32_t shown(std::uint32_t pixel, const PictureGround& ground, double strength = 1) const;
};

// Pixels, as they lie in a level
inline std::uint32_t withOtherTone(std::uint32_t pixel) // light and dark change places, red stays red
{
    const std::uint32_t red = pixel >> 16 & 0xFF, green = pixel >> 8 & 0xFF, blue = pixel & 0xFF;
    const std::uint32_t added = (pixel >> 24) - std::min({red, green, blue}) - std::max({red, green, blue});
    return (pixel & 0xFF000000) | (red + added) << 16 | (green + added) << 8 | (blue + added);
}
inline std::uint32_t between(std::uint32_t a, std::uint32_t b, std::uint32_t part) // of 256
{
    constexpr std::uint32_t half = 0x00FF00FF; // two channels are mixed in each half of a word
    const std::uint32_t rest = 256 - part;
    return (((a & half) * rest + (b & half) * part) >> 8 & half) |
           (((a >> 8 & half) * rest + (b >> 8 & half) * part) & ~half);
}
inline std::uint32_t onPaper(std::uint32_t pixel, std::uint32_t paper = 0xFFFFFFFF)
{
    const std::uint32_t alpha = pixel >> 24;
    return pixel + between(paper, 0, alpha + alpha / 255);
}
// Colours need paper on a dark background. Plots leave it out: it hides nothing, and white lines are seen on
// it. What was opaque still hides what lies below where it is paler.
inline std::uint32_t SharedPicture::shown(std::uint32_t pixel, const PictureGround& ground,
                                          double strength) const
{
    constexpr std::uint32_t opaque = 0xFF000000, dimmed = 0xFFD8D8D8;
    const bool isInkOnDark = isInk && ground.isDark;
    if (isInkOnDark && !isArtwork)
        pixel = withOtherTone(pixel);
    if (isInkOnDark && isArtwork && ground.isBare)
        pixel = onPaper(pixel, dimmed);
    if (strength >= 1)
        return pixel;
    const std::uint32_t alpha = pixel >> 24;
    return between(between(0, opaque | ground.background, alpha + alpha / 255), pixel,
                   static_cast<std::uint32_t>(strength * 256 + 0.5));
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
