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

PixelLevel halved(const PixelLevel& from)
{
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
            std::uint32_t odd = rounding, even = rounding;
            for (const std::uint32_t pixel : {upper[left], upper[right], lower[left], lower[right]}) {
                odd += pixel & half;
                even += pixel >> 8 & half;
            }
            to.pixels.push_back((odd >> 2 & half) | (even >> 2 & half) << 8);
        }
    }
    return to;
}

void addSmallerLevels(SharedPicture& picture)
{
    while (picture.levels.back().width > 1 || picture.levels.back().height > 1)
        picture.levels.push_back(halved(picture.levels.back()));
}

} // namespace zr
