// The question for a plane that SLICE and SECTION cut with.
#pragma once

#include <optional>

#include "geometry/plane.h"
#include "modeler/shape.h"

std::optional<ZrGePlane> askSectionPlane(); // in the world; none: cancelled, or nothing that makes a plane

struct Cutter { // either; neither: as above
    std::optional<ZrGePlane> plane;
    zr::SharedShape surface;
};
Cutter askSliceCutter();
