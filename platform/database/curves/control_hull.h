// The control points of splines and spline surfaces and the lines between them, which users see while they
// shape them.
#pragma once

#include <vector>

#include "geometry/points.h"

class ZrGiWorldDraw;

namespace zr
{

void drawControlHull(ZrGiWorldDraw& draw, const std::vector<ZrGePoint3d>& points); // not on paper

} // namespace zr
