// The side to which flat things look.
#pragma once

#include <cmath>

#include "geometry/points.h"

namespace zr
{

// The normal, or its opposite, whichever points to the side of the front. Where that lies in the plane: up,
// else towards -Y, as what is drawn in a view from before, else towards X.
inline ZrGeVector3d facing(const ZrGeVector3d& normal, const ZrGeVector3d& front)
{
    constexpr double within = 1e-6; // the plane, but for the last digits
    for (const ZrGeVector3d& side : {front, ZrGeVector3d(0, 0, 1), ZrGeVector3d(0, -1, 0)})
        if (const double share = normal.dotProduct(side); std::abs(share) > within)
            return share > 0 ? normal : -normal;
    return normal.x < 0 ? -normal : normal;
}

} // namespace zr
