// Faces of solids that the user sees at a place.
#pragma once

#include <optional>

#include "modeler/shape_kernel.h"
#include "runtime/ZrDbObjectId.h"

struct SeenFace {
    ZrDbObjectId solid;
    zr::RayHit hit;
};

// The first one on the way, in the space that is worked in. World coordinates.
std::optional<SeenFace> firstFace(const ZrGePoint3d& start, const ZrGeVector3d& way);
