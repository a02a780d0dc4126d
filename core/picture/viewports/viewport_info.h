// Viewports as applications see them: plain values, and lists.
#pragma once

#include <cstdint>

#include "geometry/points.h"
#include "runtime/ZrArray.h"

struct CiRect;
class ZrViewport;
template <class T> struct ZrPoint;

struct ZREDVIEWPORTINFO {
    double pixelsPerUnit[2] = {};                  // x, y
    double keptXMin, keptXMax, keptYMin, keptYMax; // what is kept of the drawing, and a little more
    std::int16_t windowNumber = -1, index = -1;
    double height = 0;
    double centre[2] = {};
    double sheetXMin, sheetXMax, sheetYMin, sheetYMax;
    double xMin, xMax, yMin, yMax; // what is seen
    double unitsPerDisplay = 0;    // of the sheet
    double aspectRatio = 0;
    std::int64_t left, bottom, right, top; // pixels of the window
    std::int64_t sheetWidth, sheetHeight;  // units
    std::int64_t pixelWidth, pixelHeight;
    ZrGeVector3d direction;
    int number = -1; // windowNumber once more
};

const void* zredGetCurrentViewportHandle();
bool zredGetViewportData(const void* handle, ZREDVIEWPORTINFO* info);
// Corners in the world: lower left, upper right, upper left, lower right.
bool zredGetViewportBoundsInWCS(ZrGePoint3d& lowerLeft, ZrGePoint3d& upperRight, ZrGePoint3d& upperLeft,
                                ZrGePoint3d& lowerRight);

// In pixels of the drawing window. Null: the current viewport.
namespace CVPorts
{
CiRect GdiViewport(const ZrViewport* viewport = nullptr); // rows go down
bool IntersectViewport(const CiRect& area, const ZrViewport* viewport);
bool InViewport(const ZrPoint<int>& pixel, const ZrViewport* viewport); // a row counted from above
} // namespace CVPorts
