// What the values of a drawing's header are made of.
#pragma once

#include <variant>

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

} // namespace zr::header

using ZrDbHeaderValue =
    std::variant<bool, short, double, ZrGePoint2d, ZrGePoint3d, ZrString, ZrDbObjectId, ZrCmColor, ZrDbDate>;
