// The commands that draw by number, and what a new entity gets from the drawing's settings.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"

void eacq(short kind); // 1: LINE, 2: POINT, 3: CIRCLE …

// A line in the current space, from points in the current plane's coordinates.
Zorv::ErrorStatus enterLine(const double* from, const double* to);
