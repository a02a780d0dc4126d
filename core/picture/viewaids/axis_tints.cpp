/*
 * Derives three tints from one colour: its saturation and lightness are adjusted and kept, its hue
 * is given up for red, green and blue.
 */
#include "viewaids/axis_tints.h"

#include <algorithm>
#include <cmath>

namespace
{
struct Shade {
    double saturation, lightness; // 0 to 1
};

// Saturation and lightness as in HSL. Greys are handled apart, as black and white would divide 0
// by 0.
Shade shadeOf(unsigned bgr)
{
    const double r = (bgr & 0xFF) / 255.0, g = (bgr >> 8 & 0xFF) / 255.0, b = (bgr >> 16 & 0xFF) / 255.0;
    const auto [low, high] = std::minmax({r, g, b});
    const double lightness = (low + high) / 2;
    return {high == low ? 0 : (high - low) / (1 - std::fabs(2 * lightness - 1)), lightness};
}
} // namespace

std::array<unsigned, 3> getTintForXYZColors(unsigned base)
{
    constexpr double darkest = 0.3, lightest = 0.7; // else one wouldn't tell the axes apart
    Shade shade = shadeOf(base);
    // Halfway to full, so that even a grey gets a hue: 0x808080 yields 191 for the strong part and
    // 64 for the weak ones, thus 0x4040BF for X.
    shade.saturation += (1 - shade.saturation) / 2;
    shade.lightness = std::clamp(shade.lightness, darkest, lightest);
    const double half = (1 - std::fabs(2 * shade.lightness - 1)) * shade.saturation / 2;
    const auto strong = static_cast<unsigned>((shade.lightness + half) * 255);
    const auto weak = static_cast<unsigned>((shade.lightness - half) * 255);
    std::array<unsigned, 3> tints;
    for (unsigned axis = 0; axis < 3; ++axis) {
        tints[axis] = 0;
        for (unsigned part = 0; part < 3; ++part)
            tints[axis] |= (part == axis ? strong : weak) << 8 * part;
    }
    return tints;
}
