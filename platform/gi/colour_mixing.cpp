/*
 * Sets a colour's lightness in the HSL model and keeps hue and saturation, save for rounding to
 * bytes.
 */
#include "gi/colour_mixing.h"

#include <algorithm>
#include <cmath>

ZrCmEntityColor zr::withLightness(const ZrCmEntityColor& color, double share)
{
    const int parts[] = {color.red(), color.green(), color.blue()};
    const auto [least, most] = std::minmax({parts[0], parts[1], parts[2]});
    const double range = most - least, sum = most + least;
    // Greys have no range; the test also avoids 0 / 0 for black and white.
    const double saturation = range == 0 ? 0 : range / std::min(sum, 510 - sum);
    // Pure red at share 0.25: saturation 1, reach 0.25, so red becomes 128, the others 0.
    const double reach = saturation * std::min(share, 1 - share);
    const auto part = [&](int value) { // from the weakest, −1, to the strongest, 1
        const double place = range == 0 ? 0 : (2 * value - sum) / range;
        return static_cast<std::uint8_t>(std::lround(255 * (share + reach * place)));
    };
    return {part(parts[0]), part(parts[1]), part(parts[2])};
}
