// A length that is shown beside what is dragged, where it can be typed. In the world.
#pragma once

#include "geometry/points.h"

struct ShownLength {
    ZrGePoint3d from, to;
    bool isNegative = false; // it has its sign, as it would be typed
};
