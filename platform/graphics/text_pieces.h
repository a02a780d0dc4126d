// Cuts what loops surround into pieces of three or four corners.
#pragma once

#include <vector>

#include "geometry/points.h"

namespace zr
{

// Loops may hold others, whose inside is outside then. They don't cross.
std::vector<std::vector<ZrGePoint2d>> fillPieces(const std::vector<std::vector<ZrGePoint2d>>& loops);

} // namespace zr
