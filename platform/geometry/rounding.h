// How far places may be off that were worked out: far from the origin coordinates have fewer digits.
#pragma once

#include <algorithm>
#include <cmath>

#include "geometry/points.h"

namespace zr
{

inline double roundingAt(const ZrGePoint3d& place)
{
    return ZrGeContext::gTol.computed(std::max({std::fabs(place.x), std::fabs(place.y), std::fabs(place.z)}));
}
// Places that were found on curves, or where they meet.
inline double roundingOnCurves(const ZrGePoint3d& place)
{
    return 4 * roundingAt(place);
}
// Of edges of bodies that were cut or joined, and of what is drawn on them: their kernel works no finer.
inline constexpr ZrGeTol ofSolids = [] {
    ZrGeTol tol;
    tol.setEqualPoint(1e-6);
    return tol;
}();
inline bool isSamePlace(const ZrGePoint3d& workedOut, const ZrGePoint3d& given)
{
    return workedOut.distanceTo(given) <= roundingAt(given);
}
// Straight on from the end of a segment. The longer way multiplies what its ends are off.
inline bool liesAhead(const ZrGePoint3d& before, const ZrGePoint3d& end, const ZrGePoint3d& place)
{
    const ZrGeVector3d way = end - before, onwards = place - end;
    const double length = way.length();
    return length > 0 && onwards.dotProduct(way) >= 0 &&
           onwards.crossProduct(way).length() <= roundingAt(place) * (length + onwards.length());
}

} // namespace zr
