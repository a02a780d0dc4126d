// Figures that lie over each other, such as letters, with one outline round all that they cover together.
#pragma once

#include <vector>

#include "geometry/points.h"

namespace zr
{

// Closed loops with straight edges. What an odd number of them surrounds is inside.
using FlatFigure = std::vector<std::vector<ZrGePoint2d>>;

// Figures that meet no others keep their loops.
FlatFigure joinedOutlines(const std::vector<FlatFigure>& figures);

} // namespace zr
