// Dashes along a path, measured by its true length.
#pragma once

#include "graphics/window.h"

#include <functional>
#include <vector>

namespace zr
{

// Lengths below 0 are left out, 0 is a dot. Each piece is a path of its own and turns the corners on its way.
// Only what comes near the window is cut; dashes lie at the same places however large the window is.
void forEachDash(const std::vector<double>& xy, const std::vector<double>& lengths, const PixelRect& window,
                 double margin, const std::function<void(const std::vector<double>& xy)>& take);

} // namespace zr
