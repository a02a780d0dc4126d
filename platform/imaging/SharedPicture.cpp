/*
 * Builds the chain of ever smaller levels from which a picture is painted. addSmallerLevels halves
 * the last level until one pixel is left, and halved takes the mean of four pixels, which asInk
 * then strengthens for pictures without paper.
 */
#include "imaging/SharedPicture.h"

#include <algorithm>

namespace zr
{

std::size_t SharedPicture::bytes() const
{
    std::size_t sum = 0;
    for (const PixelLevel& level : levels)
        sum += level.pixels.size() * sizeof(std::uint32_t);
    return sum;
}

// Thin lines would fade with each step: they stay as strong as they are, as long as they are one pixel wide.
static std::uint32_t asInk(std::uint32_t mean, std::uint32_t strongest)
{
    // A line one pixel wide covers two of four pixels: their mean alpha of 128 doubles to 256 and
    // is cut to the 255 it had. A lone dot has 64 and gets 128.
    const std::uint32_t alpha = mean >> 24, wanted = std::min(strongest, 2 * alpha);
    if (alpha == 0 || wanted <= alpha)
        return mean;
    std::uint32_t ink = wanted << 24;
    // Colours are multiplied by alpha, so they grow with it and may not exceed it.
    for (const int shift : {16, 8, 0})
        ink |= std::min((mean >> shift & 0xFF) * wanted / alpha, wanted) << shift;
    return ink;
}

PixelLevel halved(const PixelLevel& from, bool isInk)
{
    // Odd sizes are rounded up, and the last row or column counts twice.
    PixelLevel to{(from.width + 1) / 2, (from.height + 1) / 2, {}};
    to.pixels.reserve(static_cast<std::size_t>(to.width) * static_cast<std::size_t>(to.height));
    const auto rowAt = [&](int y) {
        return &from.pixels[static_cast<std::size_t>(std::min(y, from.height - 1)) *
                            static_cast<std::size_t>(from.width)];
    };
    // Two channels are added in each half of a word.
    constexpr std::uint32_t half = 0x00FF00FF, rounding = 0x00020002;
    for (int y = 0; y < to.height; ++y) {
        const std::uint32_t *const upper = rowAt(2 * y), *const lower = rowAt(2 * y + 1);
        for (int x = 0; x < to.width; ++x) {
            const int left = 2 * x, right = std::min(2 * x + 1, from.width - 1);
            std::uint32_t odd = rounding, even = rounding, strongest = 0;
            for (const std::uint32_t pixel : {upper[left], upper[right], lower[left], lower[right]}) {
                odd += pixel & half;
                even += pixel >> 8 & half;
                strongest = std::max(strongest, pixel >> 24);
            }
            // A sum is at most 4 * 255 + 2 = 1022, so it doesn't reach the channel above. The mask
            // drops the bits that the shift brings down from there.
            const std::uint32_t mean = (odd >> 2 & half) | (even >> 2 & half) << 8;
            to.pixels.push_back(isInk ? asInk(mean, strongest) : mean);
        }
    }
    return to;
}

void addSmallerLevels(SharedPicture& picture)
{
    // There must be a first level. The new one is finished before push_back may move the others.
    while (picture.levels.back().width > 1 || picture.levels.back().height > 1)
        picture.levels.push_back(halved(picture.levels.back(), picture.isInk));
}

} // namespace zr
