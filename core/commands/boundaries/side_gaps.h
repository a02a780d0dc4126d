// Curves that stop short of the side of another one.
#pragma once

#include "geometry/curve_net.h"

// Lines from such ends to what lies nearest, no farther off than the gap.
std::vector<zr::NetCurve> linesToSides(std::vector<zr::NetCurve> curves, double gap, std::size_t tag,
                                       const zr::GivesUp& givesUp);
