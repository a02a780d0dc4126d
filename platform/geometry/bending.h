// Splines that are led through another point, or in another direction there. Their control points move as
// little as they can.
#pragma once

#include <array>
#include <vector>

#include "geometry/nurbs.h"

namespace zr
{

// By how much a point of a spline and its derivative change when a control point moves by 1.
struct Influence {
    double place = 0, direction = 0;
};
std::vector<Influence> influencesAt(const ZrGeNurbCurve3d& curve, double t); // of each control point

// The smallest moves that add up to what is wanted of each influence. Empty: none do.
template <std::size_t size>
std::vector<ZrGeVector3d> leastMoves(const std::vector<std::array<double, size>>& influences,
                                     const std::array<ZrGeVector3d, size>& wanted);

// The direction is the derivative. False: the curve can't follow, and stays.
bool bend(ZrGeNurbCurve3d& curve, double t, const ZrGePoint3d& place, const ZrGeVector3d& direction);

} // namespace zr
