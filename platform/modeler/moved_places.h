// What was drawn on a body goes with the corner or edge below it when that is pulled elsewhere.
#pragma once

#include <optional>

#include "geometry/points.h"

namespace zr
{

class Shape;

// A point of a shape as a dimension measures it.
struct MeasuredPlace {
    int kind = 0; // of object snaps
    ZrGePoint3d place;
    ZrGeVector3d sight = {}; // it lies anywhere along that; null: there
};
// Where it is by now. Nothing: it was cut away, is no point of the shape, or nobody can tell.
std::optional<ZrGePoint3d> placeAfterChange(const Shape& before, const Shape& after,
                                            const MeasuredPlace& measured);

} // namespace zr
