// What a dimension measures, and where: all in its plane.
#pragma once

#include <array>
#include <optional>

#include "geometry/points.h"

namespace zr
{

struct DimensionFigure {
    std::array<ZrGePoint3d, 2> ends;
    std::array<std::optional<ZrGePoint3d>, 2> origins; // where extension lines to the ends begin
    std::array<bool, 2> hasArrowhead{true, true};

    // The dimension line is straight, or an arc that runs counter-clockwise about the normal.
    bool isArc = false;
    ZrGePoint3d centre;
    ZrGeVector3d arcStart;
    double radius = 0, sweep = 0;
    bool isSwapped = false; // from the second end to the first

    ZrGeVector3d away;      // from what is measured, across the middle of the dimension line; 1 long
    ZrGeVector3d direction; // of a straight dimension line, from its first end; a size is written along it
    ZrGePoint3d text;       // the middle of a size's text
};

} // namespace zr
