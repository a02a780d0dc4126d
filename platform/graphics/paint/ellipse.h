#pragma once

#include "graphics/paint/viewports.h"

namespace zr
{

// Points on a kept ellipse, x and y in turn, in logical units: chords stay close to the curve by parts of a
// pixel.
struct KeptEllipse {
    double x, y, rx, ry; // logical units
    double start, end, rotation;

    static KeptEllipse read(const std::uint32_t* words);
};

std::vector<double> ellipsePoints(const std::uint32_t* words, const ViewportState& viewport);

} // namespace zr
