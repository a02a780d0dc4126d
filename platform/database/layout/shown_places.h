// What the viewports of a sheet show at its places.
#pragma once

#include <functional>
#include <vector>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbViewport;

namespace zr
{

// The smallest one that shows all of the places, as details lie over what they are taken from. A clipped one
// shows what its outline encloses. Null: none that counts does.
ZrDbObjectId viewportShowing(const std::vector<ZrGePoint3d>& places, ZrDbObjectId sheet,
                             const std::function<bool(const ZrDbViewport& viewport)>& counts);

} // namespace zr
