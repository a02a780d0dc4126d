// What SOLIDEDIT asks about faces. All in the world; none: cancelled.
#pragma once

#include <optional>

#include "geometry/matrices.h"
#include "modeler/shape.h"

std::optional<ZrGeVector3d> askFaceWay();
std::optional<ZrGeMatrix3d> askFaceTurn();

struct FaceTaper {
    ZrGePoint3d base;
    ZrGeVector3d direction;
    double angle = 0;
};
std::optional<FaceTaper> askFaceTaper();

// Below 0 it goes no farther than half the solid's size. False: cancelled.
bool askFaceOffset(const zr::Shape& solid, double& distance);
