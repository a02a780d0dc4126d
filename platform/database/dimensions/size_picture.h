// Sizes beside what is dragged: plain lines with dots, and the value.
#pragma once

#include "database/ZrDbDimension.h"

namespace zr
{

ZrString sizeText(const ZrDbDimension& size);
void drawSize(const ZrDbDimension& size, const ZrGeVector3d& textWay, ZrGiWorldDraw& draw);
ZrDbExtents extentsOfSize(const ZrDbDimension& size, const ZrGeVector3d& textWay);
// Read from below or from the right, by somebody whose X axis is turned from that of the plane.
ZrGeVector3d readable(const ZrGeVector3d& direction, const ZrGeVector3d& normal, double turned = 0);

} // namespace zr
