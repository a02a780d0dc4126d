// What the viewports of a sheet show at its places.
#pragma once

#include <functional>
#include <vector>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbViewport;

namespace zr
{

// A clipped viewport shows what its outline encloses.
bool showsAll(const ZrDbViewport& viewport, const std::vector<ZrGePoint3d>& places);

// The smallest one that shows all of the places, as details lie over what they are taken from. Null: none
// that counts does.
ZrDbObjectId viewportShowing(const std::vector<ZrGePoint3d>& places, ZrDbObjectId sheet,
                             const std::function<bool(const ZrDbViewport& viewport)>& counts);

} // namespace zr
