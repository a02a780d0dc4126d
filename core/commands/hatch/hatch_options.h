// What a user may change while he picks the areas of a hatch. Each answers false when it was cancelled.
#pragma once

#include "hatch/hatch_settings.h"

struct TraceChoice;

bool askDrawOrder(fb0data& settings);
bool askOrigin(fb0data& settings);
bool askColors(fb0data& settings);
bool askLayer(fb0data& settings);
bool askTransparency(fb0data& settings);
bool askIslandStyle(int& style); // true: he has chosen one

// The same of hatches that are there. What is offered may be no value: Enter keeps what each has.
enum class Asked { Cancelled, Kept, Given };
Asked askHatchColor(const ZrString& offered); // the answer stands in HPCOLOR
Asked askBackground(const ZrString& offered); // in HPBACKGROUNDCOLOR
Asked askLayer(fb0data& settings, const ZrString& offered);
Asked askTransparency(fb0data& settings, const ZrString& offered);

bool askAdvanced(fb0data& settings, TraceChoice& choice); // islands, gaps, boundaries
