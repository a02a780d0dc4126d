/*
 * Carries the corners of a box through a view's projection and takes the upright rectangle round
 * them, dropping the depth.
 */
#include "viewports/seen_boxes.h"

#include "database/ZrDbExtents.h"
#include "geometry/corners.h"
#include "viewports/ViewProjection.h"

DisplayRect seenIn(const ViewProjection& projection, const ZrDbExtents& box)
{
    ZrDbExtents seen;
    for (const ZrGePoint3d& corner : zr::cornersOf(box.minPoint(), box.maxPoint()))
        seen.grow(projection.toDisplay(corner));
    return {seen.minPoint().x, seen.minPoint().y, seen.maxPoint().x, seen.maxPoint().y};
}
