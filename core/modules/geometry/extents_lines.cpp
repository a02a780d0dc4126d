/*
 * Cuts lines and rays to the box of the drawing's stored extents, working with fractions of the
 * way between the two given points. A missing header or reversed extents count as an empty box.
 */
#include "modules/geometry/extents_lines.h"

#include <limits>

#include "application/current_drawing.h"
#include "database/ZrDbHeader.h"
#include "geometry/boxes.h"

namespace
{
constexpr double tolerance = 1e-10;
constexpr double endless = std::numeric_limits<double>::infinity();

ZrGeBoundBlock3d extents()
{
    const ZrDbHeader* const header = activeHeader();
    ZrGeBoundBlock3d box;
    if (header && header->extmin().x <= header->extmax().x && header->extmin().y <= header->extmax().y &&
        header->extmin().z <= header->extmax().z)
        box.set(header->extmin(), header->extmax());
    return box;
}

// Cuts the way from the first point to the second, which is 0 to 1, to what lies in the box.
int cut(ZrGePoint3d (&points)[2], double from, double to)
{
    const ZrGeBoundBlock3d box = extents();
    if (box.isEmpty())
        return 0;
    const ZrGePoint3d start = points[0];
    const ZrGeVector3d way = points[1] - start;
    // Narrows `from` and `to` in place. For a line along X through x = 0 and 2 and a box from -4
    // to 10, they become -2 and 5, which puts the points at -4 and 10.
    if (!box.trim(start, way, from, to, tolerance))
        return -1;
    points[0] = start + way * from;
    points[1] = start + way * to;
    return 1;
}
} // namespace

bool isInBoundingBox(const ZrGePoint3d& point)
{
    return extents().swell(tolerance).contains(point);
}

int clip_xline_with_extents_box(ZrGePoint3d (&points)[2])
{
    return cut(points, -endless, endless);
}

int clip_ray_with_extents_box(ZrGePoint3d (&points)[2])
{
    return cut(points, 0, endless) < 0 ? -1 : 1;
}
