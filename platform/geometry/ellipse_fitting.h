// Bodies of any form are cut along ellipses that nobody knows for some: without them a cut has no centre and
// no axes.
#pragma once

#include <optional>
#include <vector>

#include "geometry/curves3d.h"

namespace zr
{
// From the first point to the last, or all round. Nothing: one lies farther from it than `near`, or they are
// too short a piece to tell.
std::optional<ZrGeEllipArc3d> ellipseThrough(const std::vector<ZrGePoint3d>& points, double near);
} // namespace zr
