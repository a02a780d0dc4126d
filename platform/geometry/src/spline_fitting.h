// Splines that come as near to a curve as so many control points allow.
#pragma once

#include "geometry/nurbs.h"

namespace zr
{
// From end to end; its parameter grows evenly along the way. More control points than the degree.
ZrGeNurbCurve3d fittedSpline(const ZrGeNurbCurve3d& curve, int degree, int count);

// Where its direction jumps: joined outlines are one spline.
std::vector<double> cornersAlong(const ZrGeNurbCurve3d& spline,
                                 double sharpest = 1e-6); // that is still smooth
} // namespace zr
