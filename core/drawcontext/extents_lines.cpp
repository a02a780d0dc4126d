/*
 * Cuts endless lines and rays down to the part inside the extents stored in the drawing's header.
 * Both clip functions hand cut() a range along the line, which it narrows axis by axis. The two
 * points are overwritten only when it answers 1; 0 means an empty box and -1 that nothing lies
 * inside.
 */
#include "drawcontext/extents_lines.h"

#include <algorithm>
#include <limits>

#include "application/current_drawing.h"
#include "database/ZrDbHeader.h"

namespace
{
constexpr double tolerance = 1e-10;
constexpr double endless = std::numeric_limits<double>::infinity();

struct Box {
    ZrGePoint3d low{1, 1, 1}, high;

    bool isEmpty() const { return low.x > high.x || low.y > high.y || low.z > high.z; }
};

Box extents()
{
    const ZrDbHeader* const header = activeHeader();
    return header ? Box{header->extmin(), header->extmax()} : Box();
}

// Cuts the way from the first point to the second, which is 0 to 1, to what lies in the box.
int cut(ZrGePoint3d (&points)[2], double from, double to)
{
    const Box box = extents();
    if (box.isEmpty())
        return 0;
    const ZrGePoint3d start = points[0];
    const ZrGeVector3d way = points[1] - start;
    for (int axis = 0; axis < 3; ++axis) {
        const double low = box.low[axis] - start[axis], high = box.high[axis] - start[axis];
        if (std::abs(way[axis]) <= tolerance * way.length()) {
            if (low > tolerance || high < -tolerance)
                return -1;
            continue;
        }
        // From 2 with a way of 4, a box from 0 to 10 allows -0.5 to 2. Min and max swap the two
        // when the way is negative.
        from = std::max(from, std::min(low / way[axis], high / way[axis]));
        to = std::min(to, std::max(low / way[axis], high / way[axis]));
    }
    // The end stays endless only if the way has no length.
    if (!(from <= to + tolerance) || to == endless)
        return -1;
    points[0] = start + way * from;
    points[1] = start + way * to;
    return 1;
}
} // namespace

bool isInBoundingBox(const ZrGePoint3d& point)
{
    const Box box = extents();
    for (int axis = 0; axis < 3; ++axis)
        if (point[axis] < box.low[axis] - tolerance || point[axis] > box.high[axis] + tolerance)
            return false;
    return true;
}

int clip_xline_with_extents_box(ZrGePoint3d (&points)[2])
{
    return cut(points, -endless, endless);
}

int clip_ray_with_extents_box(ZrGePoint3d (&points)[2])
{
    // An empty box also gives 1 here, with the points unchanged.
    return cut(points, 0, endless) < 0 ? -1 : 1;
}
