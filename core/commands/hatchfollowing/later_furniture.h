// Cupboards and the like that programs draw in a hatched room while they change its walls.
#pragma once

#include "database/ZrDbImpHatch.h"
#include "geometry/matrices.h"

// What was found in place of the area is such a one: it is much smaller, and closed by itself by what came
// `later`, or walls that still stand lie elsewhere.
bool isLaterFurniture(const std::vector<ZrDbHatchLoop>& found, const ZrDbImpHatch::Part& area,
                      const ZrDbObjectIdArray& later, const ZrGeVector3d& normal);
