#pragma once

#include "geometry/points.h"

// In a layout's viewport the wheel goes from one annotation scale to the next (ANNOSCALEZOOM): the viewport
// shows the drawing at that scale. What lies at `fixed` (display) stays there. False: there is none that way,
// and the view zooms as elsewhere.
bool zoomToNextScale(bool isCloser, const ZrGePoint2d& fixed);
