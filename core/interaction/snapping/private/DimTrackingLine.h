// Where the pointer may go on from a dimension, so that another one comes to stand in line with it.
#pragma once

#include <vector>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

struct DimTrackingLine {
    ZrGePoint3d place;  // world
    ZrGeVector3d along; // zero: ways lead off as from any other place
};

// Of a length: its dimension line, and one on each side as far away as such lines stand apart. Of a radius or
// diameter: where its line meets that of the text. None for others.
std::vector<DimTrackingLine> trackingLinesOf(ZrDbObjectId dimension);
