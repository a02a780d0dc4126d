// Splines that programs made with far more points than their shape needs.
#pragma once

#include <vector>

#include "geometry/nurbs.h"

namespace zr
{
// Offsets, sections and curves on uneven ground come in hundreds of pieces, slow to draw and to edit. This
// one goes through as few of their ends as give the same curve to the eye and to measurements. Closeness: to
// the length.
ZrGeNurbCurve3d lighterSpline(const ZrGeCurve3d& curve, double closeness = 1e-7);

// On the curve, from its start to its end, so that a smooth spline through them, which leaves both as the
// curve does, has the same shape. At corners they lie close together.
std::vector<ZrGePoint3d> placesThatShape(const ZrGeNurbCurve3d& curve);
} // namespace zr
