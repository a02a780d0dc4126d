// Colours that are made of others.
#pragma once

#include "gi/colour.h"

namespace zr
{
ZrCmEntityColor withLightness(const ZrCmEntityColor& color, double share); // the same hue, 0 black to 1 white
} // namespace zr
