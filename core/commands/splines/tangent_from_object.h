// The end of a curve may take its direction from an object that the user snapped to.
#pragma once

#include "geometry/points.h"

struct OpenEnd;

// At the place of the curve that is nearest to the end (basePoint). The direction of an end leads from there
// to the snapped point, that of a start comes from it. All in world coordinates. False: it has none there,
// and the user has been told.
bool getTangentFromEntity(const OpenEnd& touched, bool isStart, const ZrGePoint3d& basePoint,
                          ZrGeVector3d& tangent);
