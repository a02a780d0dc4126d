// Triangles that shut in a room, as printers in space need them.
#pragma once

#include <span>

#include "geometry/points.h"

namespace zr
{
// Each side lies at another triangle that runs along it the other way, to the last bit. Three corners for
// each.
bool areClosed(std::span<const ZrGePoint3d> corners);
} // namespace zr
