// The corners of boxes that lie along the axes.
#pragma once

#include <algorithm>
#include <array>

#include "geometry/points.h"

namespace zr
{
inline std::array<ZrGePoint3d, 8> cornersOf(const ZrGePoint3d& low, const ZrGePoint3d& high)
{
    std::array<ZrGePoint3d, 8> corners;
    for (int i = 0; i < 8; ++i)
        corners[static_cast<std::size_t>(i)] = {(i & 1 ? high : low).x, (i & 2 ? high : low).y,
                                                (i & 4 ? high : low).z};
    return corners;
}

// Around from the lower left one, at height 0.
inline void setCorners(double (&corners)[4][3], double left, double low, double right, double high)
{
    const double values[4][3] = {{left, low, 0}, {right, low, 0}, {right, high, 0}, {left, high, 0}};
    std::copy(&values[0][0], &values[0][0] + 12, &corners[0][0]);
}
} // namespace zr
