/*
 * Fills a gradient definition from the given look and has it drawn as a picture.
 */
#include "hatch/gradient_pictures.h"

#include "graphics/fills.h"
#include "hatch/hatch_settings.h"

// Red ends up highest: 255, 128, 0 gives 0xFF8000.
static std::uint32_t wordOf(const ZrCmColor& colour)
{
    return static_cast<std::uint32_t>(colour.red() << 16 | colour.green() << 8 | colour.blue());
}

Imvel::Image gradientPicture(int index, const fbgpdata& look, int pixels)
{
    VrelGradientFillDefinition fill;
    fill.isGradient = 1;
    // The index counts from 0, the type from 1.
    fill.gradientType = index + 1;
    fill.angle = look.angle;
    fill.shift = look.isCentered ? 0 : 1;
    fill.colours = {wordOf(look.color1), wordOf(look.color2)};
    return pictureOf(fill, pixels);
}
