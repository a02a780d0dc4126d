// LINE, and lines of programs.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"

void drawLines();

// A line in the current space, from points in the current plane's coordinates.
Zorv::ErrorStatus enterLine(const double* from, const double* to);
