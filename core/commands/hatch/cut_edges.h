// Pieces that were cut off the edges of a hatch.
#pragma once

#include <vector>

#include "hatch/followed_areas.h"

// Of those where nothing else bounds the area now. Places are measured in its plane.
double lengthOfGaps(const ZrDbImpHatch::Part& before, const std::vector<ZrDbHatchLoop>& now,
                    const ChangedBoundary& changed, const ZrGeMatrix3d& toPlane);
