// With BLIPMODE on each point that the user gives leaves a small cross until the next redraw.
#pragma once

#include "geometry/points.h"

void DisplayBlip(const ZrGePoint3d& local); // in the current viewport, if it is seen there
