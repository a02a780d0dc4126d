// Filled polygons on their way into all viewports that are being drawn.
#pragma once

#include <vector>

#include "geometry/points.h"

void fillPolygon(const std::vector<ZrGePoint3d>& world);
