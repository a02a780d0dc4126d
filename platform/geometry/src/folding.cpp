/*
 * Finds the rotation about their common line that lays one plane on another, 90 degrees at most:
 * 150 becomes -30.
 */
#include "geometry/folding.h"

#include <cmath>

std::optional<ZrGeMatrix3d> zr::foldBetween(const ZrGePlane& from, const ZrGePlane& to)
{
    ZrGePoint3d onLine;
    ZrGeVector3d along;
    if (!from.intersectPlane(to, onLine, along))
        return {};
    const double angle = from.normal().angleTo(to.normal(), along);
    return ZrGeMatrix3d::rotation(std::remainder(angle, M_PI), along, onLine);
}
