// What clipped references leave of the solids in them.
#pragma once

#include <vector>

#include "database/seen_limits.h"
#include "modeler/shape_kernel.h"

// Cut along all of the outlines; the shape lies in the world. eNothingThere: nothing of it is seen.
zr::ShapeResult shownOf(const zr::SharedShape& solid, const std::vector<SeenLimit>& limits);
