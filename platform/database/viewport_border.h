#pragma once

#include <memory>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbPolyline;
class ZrDbViewport;

namespace zr
{
struct BorderPlace {
    ZrGePoint3d centre;
    double width = 0, height = 0;
};

BorderPlace borderPlaceOf(const ZrDbViewport& viewport);
// After the border has changed: what is seen through it is as large on the sheet as before, and lies there.
void keepPicture(ZrDbViewport& viewport, const BorderPlace& before);

// The border of a viewport as an object of its sheet.
std::unique_ptr<ZrDbPolyline> borderOf(const ZrDbViewport& viewport);
// What is seen in place of the border. Null: that is seen itself, or there is no viewport.
ZrDbObjectId outlineOfView(const ZrDbViewport* viewport);
} // namespace zr
