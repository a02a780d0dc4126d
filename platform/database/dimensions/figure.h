// What a dimension shows, before its text is written.
#pragma once

#include <array>
#include <vector>

#include "geometry/points.h"

namespace zr
{

struct DimensionFigure {
    std::vector<std::array<ZrGePoint3d, 2>> lines;
    ZrGePoint3d centre; // of the arc, if there is a radius
    ZrGeVector3d arcStart;
    double radius = 0, sweep = 0;
    std::vector<ZrGePoint3d> ends; // of the dimension line
    ZrGePoint3d text;              // the middle of the text
    ZrGeVector3d direction;        // in which it is written, or the opposite one
};

} // namespace zr
