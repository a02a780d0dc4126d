/*
 * Measures the diagonal of the box around all shapes, lines and tips together, and sets one common
 * factor if it is small.
 */
#include "kernel/guard/usual_size.h"

#include <algorithm>
#include <iterator>

namespace zr::kernel
{
UsualSize::UsualSize(const std::vector<SharedShape>& shapes, std::vector<Curves> lines,
                     const LoftWishes& wishes)
{
    lines.push_back(wishes.path);
    std::ranges::copy(wishes.guides, std::back_inserter(lines));
    ZrDbExtents room = boxAround(shapes);
    room.grow(boxAround(lines));
    for (const auto& tip : {wishes.startTip, wishes.endTip})
        if (tip)
            room.grow(*tip);
    const double size = (room.maxPoint() - room.minPoint()).length();
    // A diagonal of 0.5 gives the factor 60; one of 0 can't be enlarged and would divide by zero.
    if (size > 0 && size < leastUsualSize)
        enlarge(usualSize / size);
}
} // namespace zr::kernel
