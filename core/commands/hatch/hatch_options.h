// What a user may change while he picks the areas of a hatch. Each answers false when it was cancelled.
#pragma once

#include "hatch/hatch_settings.h"

bool askDrawOrder(fb0data& settings);
bool askOrigin(fb0data& settings);
bool askColors(fb0data& settings);
bool askLayer(fb0data& settings);
bool askTransparency(fb0data& settings);
bool askAdvanced(fb0data& settings); // islands, gaps, boundaries
