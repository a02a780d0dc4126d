// What modules show over the drawing for a while.
#pragma once

#include "transients/x_markers.h"

void OPMxmark(double x, double y, double z, XmarkId** marker); // as property palettes mark a point
void OPMxemark(XmarkId** marker);
