// The end of a curve may take its direction from an object that the user snapped to.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

namespace TangentStatus
{
inline constexpr int Found = 0;
inline constexpr int NoTangent = -1; // the user has been told
inline constexpr int NotOpened = -3;
} // namespace TangentStatus

// At the place of the object that is nearest to the curve's end (basePoint). The direction of an end leads
// from there to the snapped point, that of a start comes from it. All in world coordinates.
int getTangentFromEntity(ZrDbObjectId object, const ZrGePoint3d& snapPoint, bool isStart,
                         bool isPerpendicular, const ZrGePoint3d& basePoint, ZrGeVector3d& tangent);
