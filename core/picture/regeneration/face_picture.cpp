/*
 * Finds the colour of a world point on a picture spread over a parallelogram in space: the point
 * becomes shares along the two edges, and the pixel there is read from a level of fitting width.
 */
#include "regeneration/face_picture.h"

#include <algorithm>
#include <cmath>

static const zr::PixelLevel& levelFor(const zr::SharedPicture& picture, double step) // of the whole width
{
    constexpr double mostSkipped = 1.5; // pixels
    const auto& levels = picture.levels;
    std::size_t level = 0;
    // With a step of 0.003 a width of 1000 skips 3 pixels, which is too many; a next level of
    // width 400 skips 1.2 and is taken.
    while (level + 1 < levels.size() && step * levels[level].width > mostSkipped)
        ++level;
    return levels[level];
}

std::uint32_t FacePicture::colourAt(const ZrGePoint3d& world, double size) const
{
    const ZrGeVector3d way = world - corner, normal = right.crossProduct(down);
    const double area = normal.dotProduct(normal);
    if (!(area > 0))
        return 0;
    const double across = way.crossProduct(down).dotProduct(normal) / area,
                 downwards = right.crossProduct(way).dotProduct(normal) / area;
    const zr::PixelLevel& level = levelFor(*pixels, size / right.length());
    const auto cell = [](double share, int count) {
        // A share of 1 would lie one past the last pixel, so the clamp pulls it back.
        return static_cast<std::size_t>(std::clamp(std::floor(share * count), 0., count - 1.));
    };
    const std::uint32_t pixel =
        level.pixels[cell(downwards, level.height) * static_cast<std::size_t>(level.width) +
                     cell(across, level.width)];
    return zr::withoutAlpha(pixels->shown(pixel, ground, strength));
}
