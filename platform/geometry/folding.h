// From one plane into another, round the line in which both meet.
#pragma once

#include <optional>

#include "geometry/matrices.h"
#include "geometry/plane.h"

namespace zr
{
// The shorter way. Nothing: they are parallel.
std::optional<ZrGeMatrix3d> foldBetween(const ZrGePlane& from, const ZrGePlane& to);
} // namespace zr
