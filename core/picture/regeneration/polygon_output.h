// Filled polygons on their way into all viewports that are being drawn.
#pragma once

#include <vector>

#include "geometry/points.h"
#include "graphics/words.h"

void fillPolygon(const std::vector<ZrGePoint3d>& world);

struct ShadedCorner {
    ZrGePoint3d point; // in the world
    ComplexColor colour;
};
void shadeTriangle(const ShadedCorner (&corners)[3]);
