#pragma once

#include "graphics/paint/viewports.h"

namespace zr
{

// Points on a kept ellipse, x and y in turn, in logical units: a quarter of a pixel between chord and curve.
std::vector<double> ellipsePoints(const std::uint32_t* words, const ViewportState& viewport);

} // namespace zr
