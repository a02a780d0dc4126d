// Fills that are thinner than a pixel, which pixels would miss or hit at random.
#pragma once

#include <array>
#include <vector>

namespace zr
{

// The line that stands for such a polygon, which may bend as arcs with a width do. Empty: it is wider.
// Points as x, y, in pixels.
std::vector<double> pathOfThinFill(const std::vector<double>& xy);
// The same for the sharp ends of triangles and of bands, from where they are a pixel wide.
std::vector<std::array<double, 4>> linesOfThinTips(const std::vector<double>& xy);

} // namespace zr
