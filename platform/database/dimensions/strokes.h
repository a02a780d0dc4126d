// Figures that tables hold as rows of numbers: arrowheads, and the signs of tolerances.
#pragma once

#include <memory>

#include "database/ZrDbEntity.h"

namespace zr
{

// Line: two points. Area: three. Circle and disc: centre and radius. Thick: two points and a width. Arc: a
// circle and two angles in degrees.
struct Stroke {
    enum Kind { Line, Area, Circle, Disc, Thick, Arc } kind;
    double n[6];
};
std::unique_ptr<ZrDbEntity> strokeEntity(const Stroke& stroke);

} // namespace zr
