// A coloured frame around the drawing area, by which programs show that their document is in some mode.
#pragma once

#include "base/forward.h"

class ZrCmEntityColor;

bool showWindowBorder(bool on, const ZrCmEntityColor& colour); // false: there is no document

void drawWindowBorder(ZrDisplay& display); // after the window of the current document got another size
