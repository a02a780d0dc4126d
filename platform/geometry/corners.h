// The corners of a box that lies along the axes.
#pragma once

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
} // namespace zr
