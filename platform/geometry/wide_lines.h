// Lines with width, as areas beside their middle.
#pragma once

#include "geometry/points.h"

namespace zr
{
// Where the edges of two segments meet that have the same width there. Sides stand across the segments, 1
// long; the corner lies as many times half the width from the middle. False: at sharp turns it would be far
// away.
bool edgesMeet(double widthBefore, double widthAfter, const ZrGeVector2d& sideBefore,
               const ZrGeVector2d& sideAfter, ZrGeVector2d& corner);
} // namespace zr
