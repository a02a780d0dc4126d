// Fills small polygons with strokes, for devices that draw nothing but lines. In their units.
#pragma once

#include <functional>
#include <span>

#include "runtime/ZrPoint.h"

struct FloodWishes {
    double aspect = 1; // how much more a unit of width counts when the longer way is looked for
    int step = 1;      // from stroke to stroke
    int penWidth = 0;  // above 0: a pen moves on along the edge, and leaves out what is narrower than it
};

// Strokes go there and back the longer way, then round the outline.
using Stroke = std::function<void(ZrPoint<int> from, ZrPoint<int> to)>;
void lflood(std::span<const ZrPoint<int>> polygon, const Stroke& stroke, const FloodWishes& wishes = {});
