// What the values of a drawing's header are made of.
#pragma once

#include "database/ZrDbDate.h"
#include "geometry/points.h"
#include "gi/colour.h"
#include "runtime/ZrDbObjectId.h"

namespace zr::header
{

using Bool = bool;
using Short = short;
using Real = double;
using Point2d = ZrGePoint2d;
using Point3d = ZrGePoint3d;
using Text = ZrString;
using Symbol = ZrDbObjectId; // shown by its name
using Color = ZrCmColor;
using Date = ZrDbDate;

// Extents of nothing.
inline constexpr ZrGePoint3d emptyMin{1e20, 1e20, 1e20};
inline constexpr ZrGePoint3d emptyMax{-1e20, -1e20, -1e20};

} // namespace zr::header
