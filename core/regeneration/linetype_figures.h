// Texts and shapes that stand in the gaps of a linetype.
#pragma once

#include "database/ZrDbLinetypeTableRecord.h"

// World coordinates. `along` is the way that the line takes there, `normal` looks out of its plane.
void drawLinetypeFigure(const ZrDbLinetypeTableRecord::Figure& figure, const ZrGePoint3d& at,
                        const ZrGeVector3d& along, const ZrGeVector3d& normal, double scale);
