// Offsets without the loops that corners and tight bends leave.
#pragma once

#include "geometry/composite.h"

// Everything at that distance from the curve on one side, positive to the left of the direction of travel
// seen against the normal, and nothing nearer. One curve for each connected part, in the curve's order; none
// when nothing is left.
std::vector<std::unique_ptr<ZrGeCurve3d>> trimmedOffset(const ZrGeCurve3d& curve, double distance,
                                                        const ZrGeVector3d& normal,
                                                        ZrGe::OffsetCrvExtType corners,
                                                        const ZrGeTol& tol = ZrGeContext::gTol);
