// Between the sheet of a layout and what a viewport on it shows. Display coordinates of each.
#pragma once

#include "geometry/points.h"

class ZrViewport;

ZrGePoint2d onSheet(const ZrViewport& floating, const ZrGePoint2d& display);
ZrGePoint2d behindSheet(const ZrViewport& floating, const ZrGePoint2d& sheet);
