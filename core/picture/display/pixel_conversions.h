// Between places of the drawing window and the drawing. Pixels count from the lower left corner unless a
// function says that its rows go down, as those of the host do.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/ZrPoint.h"

int WinNormalizeY(int y); // a row counted from the other end of the window

namespace CCvPixel
{
// In the viewport of that number; 0: the current one. False: there is none.
bool worldToPixel(int viewport, const ZrGePoint3d& world, ZrPoint<int>& pixel);
bool pixelToWorld(int viewport, const ZrPoint<int>& pixel, ZrGePoint3d& world); // in the plane of the user

// Logical units of the viewport's sheet. A height flips the row, 0 doesn't.
void LogicalToPixel(ZrPoint<int>& logical, int height, int viewport);
void WorldToLogical(const ZrViewport* viewport, const ZrGePoint3d& world, ZrPoint<int>& logical);

// Rows go down. The viewport under the pixel, else the given one; its number, 0 without one. Who works on a
// sheet means the sheet, also where a viewport lies on it.
int pixelToWorld(const ZrPoint<int>& pixel, ZrGePoint3d& world, int otherwise);
bool pixelToLocal(const ZrPoint<int>& pixel, ZrGePoint3d& local);
bool worldToGdi(const ZrGePoint3d& world, ZrPoint<int>& pixel);
} // namespace CCvPixel

// Slides the view until the point is in the middle of what was out of sight. The way, in pixels.
ZrPoint<int> pan_to_point(const ZrGePoint3d& world);
void force_pan_pixel(int dx, int dy);
