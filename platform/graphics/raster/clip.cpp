/*
 * Finds the stretch of a line that lies in a rectangle widened by a margin, as fractions of its
 * length, and can move the ends of the line to it.
 */
#include "graphics/raster/clip.h"

#include <algorithm>

namespace zr
{

bool cutToRectangle(const PixelRect& area, double margin, double x1, double y1, double x2, double y2,
                    double& from, double& to)
{
    const double low[2] = {area.x1 - margin, area.y1 - margin},
                 high[2] = {area.x2 + margin, area.y2 + margin};
    from = 0;
    to = 1;
    if (std::min(x1, x2) >= low[0] && std::max(x1, x2) <= high[0] && std::min(y1, y2) >= low[1] &&
        std::max(y1, y2) <= high[1])
        return true;
    const double start[2] = {x1, y1}, along[2] = {x2 - x1, y2 - y1};
    for (int axis = 0; axis < 2; ++axis) {
        // A line along the other axis can't be divided by its way here; it is either within this
        // pair of sides or wholly outside.
        if (along[axis] == 0) {
            if (start[axis] < low[axis] || start[axis] > high[axis])
                return false;
            continue;
        }
        // From x = -10 to 30 with sides at 0 and 20, enter is 0.25 and leave 0.75. Lines that run
        // the other way get them swapped.
        double enter = (low[axis] - start[axis]) / along[axis],
               leave = (high[axis] - start[axis]) / along[axis];
        if (enter > leave)
            std::swap(enter, leave);
        from = std::max(from, enter);
        to = std::min(to, leave);
    }
    return from <= to;
}

bool cutToWindow(const PixelRect& window, double width, double& x1, double& y1, double& x2, double& y2)
{
    constexpr double margin = 64;
    double from = 0, to = 1;
    if (!cutToRectangle(window, margin + width, x1, y1, x2, y2, from, to))
        return false;
    // Lines that need no cut keep their exact ends, free of rounding.
    if (from == 0 && to == 1)
        return true;
    const double startX = x1, startY = y1, alongX = x2 - x1, alongY = y2 - y1;
    x1 = startX + from * alongX;
    y1 = startY + from * alongY;
    x2 = startX + to * alongX;
    y2 = startY + to * alongY;
    return true;
}

} // namespace zr
