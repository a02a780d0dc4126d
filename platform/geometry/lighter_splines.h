// Splines that programs made with far more points than their shape needs.
#pragma once

#include "geometry/nurbs.h"

namespace zr
{
// Offsets, sections and curves on uneven ground come in hundreds of pieces, slow to draw and to edit. This
// one goes through as few of their ends as give the same curve to the eye and to measurements. Closeness: to
// the length.
ZrGeNurbCurve3d lighterSpline(const ZrGeCurve3d& curve, double closeness = 1e-7);
} // namespace zr
