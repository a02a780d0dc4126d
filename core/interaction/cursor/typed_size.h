// What a number would give that is typed while the pointer is there, where that isn't the way from the last
// point: a radius at its grip, a height.
#pragma once

#include <optional>

class ZrGePoint3d;

extern std::optional<double> (*typedSizeAt)(const ZrGePoint3d& world); // filled in where sizes are typed
