// Of things over the drawing: opaque, as pictures have them.
#pragma once

#include "imaging/colour_words.h"
#include "imaging/image.h"

namespace ControlColour
{
constexpr Imvel::ImagePixel fromRgb(unsigned rgb, unsigned alpha = 0xFF)
{
    return alpha << 24 | zr::swapRedAndBlue(rgb);
}
inline constexpr Imvel::ImagePixel Frame = fromRgb(0xEBEBEB), Cross = fromRgb(0x7D7D7D),
                                   Ground = fromRgb(0xEBEBEB), Edge = fromRgb(0x7CBDCF),
                                   Hot = fromRgb(0xDCEFF2), Checked = fromRgb(0xA5D4E0),
                                   Pressed = fromRgb(0xFF8040), Label = fromRgb(0x0092F2),
                                   HotLabel = fromRgb(0x7FDFFF);
// Where the pointer is elsewhere. `transparency`: in percent.
constexpr Imvel::ImagePixel idleGround(int transparency)
{
    return fromRgb(0xEBEBEB, 0xFFu * static_cast<unsigned>(100 - transparency) / 100);
}
} // namespace ControlColour
