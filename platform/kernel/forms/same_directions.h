// Far from the origin places have few digits, and so have the directions between them: a bore and the end
// that it was drilled square into may differ in the eleventh digit. The kernel makes no cone or ring between
// these any more, but a spline, which a small bevel or rounding disappears in.
#pragma once

#include "modeler/shape.h"

namespace zr::kernel
{
// Axes and normals that agree but for that are the same. Nothing moves by more than faces may lie apart.
SharedShape withSameDirections(const SharedShape& shape);
} // namespace zr::kernel
