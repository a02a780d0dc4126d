#pragma once

#include "geometry/points.h"

// In a layout's viewport the wheel goes from one annotation scale to the next (ANNOSCALEZOOM): the viewport
// shows the drawing at that scale. What lies at `fixed` (display) stays there.
void zoomToNextScale(bool isCloser, const ZrGePoint2d& fixed);
