// Between the sheet of a layout and what a viewport on it shows. Display coordinates of each.
#pragma once

#include "geometry/points.h"

class ZrViewport;
struct DisplayRect;

ZrViewport* viewportBehindSheet(); // while the user is on the sheet: where he goes back to; null: nowhere

ZrGePoint2d onSheet(const ZrViewport& floating, const ZrGePoint2d& display);
ZrGePoint3d onSheet(const ZrViewport& floating, const ZrViewport& sheet, const ZrGePoint3d& world);
DisplayRect frameOnSheet(const ZrViewport& floating);
bool isShownOnSheet(const ZrViewport& floating, const ZrGePoint3d& world); // within its frame and outline
double sizeOnSheet(const ZrViewport& floating);                            // of one unit of its display
ZrGePoint2d behindSheet(const ZrViewport& floating, const ZrGePoint2d& sheet);
