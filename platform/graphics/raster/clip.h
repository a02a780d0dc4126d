// Parts of lines that lie within a rectangle.
#pragma once

#include "graphics/window.h"

namespace zr
{

// From 0 to 1 along the line; false when it stays outside.
bool cutToRectangle(const PixelRect& area, double margin, double x1, double y1, double x2, double y2,
                    double& from, double& to);
// Far ends would leave the numbers that lines are drawn with. The cut depends on the window only, so every
// band and every repaint gives the same pixels.
bool cutToWindow(const PixelRect& window, double width, double& x1, double& y1, double& x2, double& y2);

} // namespace zr
