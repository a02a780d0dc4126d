// The area between loops that cross each other, cut into strips: between two edges, from one height to
// another.
#pragma once

#include <array>
#include <vector>

#include "geometry/points.h"

namespace zr
{

struct CrossingLoop {
    std::vector<ZrGePoint2d> outline;
    bool cuts; // what it surrounds is taken out; of the others an odd number fills
};

using Strip = std::array<ZrGePoint2d, 4>;

std::vector<Strip> stripsBetween(const std::vector<CrossingLoop>& loops);

} // namespace zr
