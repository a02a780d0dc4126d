#pragma once

#include "graphics/paint/viewports.h"

namespace zr
{

// Points on a kept ellipse, x and y in turn, in logical units: chords stay close to the curve by parts of a
// pixel.
std::vector<double> ellipsePoints(const std::uint32_t* words, const ViewportState& viewport);

} // namespace zr
