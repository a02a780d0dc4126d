// LINE, and lines of programs.
#pragma once

#include "database/local_points.h"
#include "runtime/status.h"

void drawLines();

Zorv::ErrorStatus enterLine(const LocalPoint& from, const LocalPoint& to); // in the current space
