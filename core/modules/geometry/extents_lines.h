// Lines without end for whoever needs ends: cut to the box that the drawing covers.
#pragma once

#include "geometry/points.h"

// 1: the points are now where the line enters and leaves the box. 0: the drawing is empty. -1: the line
// misses it. In the last two cases the points stay.
int clip_xline_with_extents_box(ZrGePoint3d (&points)[2]);

// From the first point through the second. 1: draw it as it stands now, also in an empty drawing. -1: it
// misses the box.
int clip_ray_with_extents_box(ZrGePoint3d (&points)[2]);

bool isInBoundingBox(const ZrGePoint3d& point); // or on its border
