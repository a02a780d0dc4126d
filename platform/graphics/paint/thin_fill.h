// Fills that are thinner than a pixel, which pixels would miss or hit at random.
#pragma once

#include <array>
#include <optional>
#include <vector>

namespace zr
{

// The line that stands for such a polygon: its two ends. Corners as x, y, in pixels.
std::optional<std::array<double, 4>> lineOfThinFill(const std::vector<double>& xy);
// The same for the sharp ends of triangles, from where they are a pixel wide.
std::vector<std::array<double, 4>> linesOfThinTips(const std::vector<double>& xy);

} // namespace zr
