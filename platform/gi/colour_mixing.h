// Colours that are made of others.
#pragma once

#include "gi/colour.h"

namespace zr
{
ZrCmEntityColor withLightness(const ZrCmEntityColor& color, double share); // the same hue, 0 black to 1 white

// Of an area behind texts or lines. Plot styles know colors by number, and would make both alike.
ZrCmEntityColor behindOthers(const ZrCmEntityColor& color);
} // namespace zr
