// Curves as machines take them that know only lines and arcs.
#pragma once

#include "geometry/composite.h"

namespace zr
{
// The lines and arcs along a flat curve. They leave it by no more than the tolerance, and have corners only
// where it has some.
ZrGeCompositeCurve3d arcsAlong(const ZrGeCurve3d& curve, const ZrGeVector3d& normal, double tolerance);
} // namespace zr
