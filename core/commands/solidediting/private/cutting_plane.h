// The question for a plane that SLICE and SECTION cut with.
#pragma once

#include <optional>

#include "geometry/plane.h"

enum class PlaneUse { Slice, Section };

// In the world. None: cancelled, or answered with nothing that makes a plane.
std::optional<ZrGePlane> askCuttingPlane(PlaneUse use);
