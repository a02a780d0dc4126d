// Draws the pointer onto the directions in which users mostly go on from a point: straight up and across, or
// every so many degrees.
#pragma once

#include <optional>

#include "geometry/points.h"

// Both are local. Null: the pointer is on none of these lines, or the user doesn't want them.
std::optional<ZrGePoint3d> polarPoint(const ZrGePoint3d& base, const ZrGePoint3d& pointer);
