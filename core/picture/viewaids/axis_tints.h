// One colour for each axis of the user's coordinate system.
#pragma once

#include <array>

// Red, green and blue relatives of a colour, for X, Y and Z. All are 0x00BBGGRR.
std::array<unsigned, 3> getTintForXYZColors(unsigned base);
