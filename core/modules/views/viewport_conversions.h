// Places between the systems of a viewport (core/README.md), for modules that keep handles.
#pragma once

#include <vector>

#include "base/forward.h"
#include "geometry/points.h"
#include "runtime/ZrPoint.h"

struct PixelRect;

// From the world to the display (also a direction), from there to units of the kept picture, and back.
// Without a handle in the current viewport. False, and nothing is written: there is none.
bool zredCVWTD(const void* viewport, const double* world, double* display, bool perspective);
bool zredCVWTD(const double* world, double* display, bool perspective);
bool zredCVWTDV(const void* viewport, const double* world, double* display);
bool zredCVWTDV(const double* world, double* display);
bool zredCVDTW(const void* viewport, const double* display, double* world);
bool zredCVDTW(const double* display, double* world);
bool zredCVDTSC(const void* viewport, double x, double y, int* unitX, int* unitY);
bool zredCVDTSC(double x, double y, int* unitX, int* unitY);
bool zredCVSCTD(const void* viewport, int unitX, int unitY, double* x, double* y);
bool zredCVSCTD(int unitX, int unitY, double* x, double* y);
// The third display coordinate of what is seen there in the plane z = 0 of the world; 0 where that is seen
// from its edge.
double zredCvtDispToWorldAndNormalizeZOnly(const void* viewport, double x, double y);
double zredCvtDispToWorldAndNormalizeZOnly(double x, double y);

namespace CCvPixel
{
// Logical units of the viewport's sheet.
void PixelToLogical(ZrPoint<int>& pixel, const ZrViewport* viewport);
void LogicalToWorld(const ZrPoint<int>& logical, ZrGePoint3d& world, const ZrViewport* viewport);
void worldToDisplaySpace(const ZrGePoint3d& world, ZrPoint<int>& logical); // of the current viewport

bool UpperLeftPixel(ZrPoint<int>& pixel); // of the current viewport, inside its border; rows go down
PixelRect max2DRect(const std::vector<ZrPoint<int>>& points);
} // namespace CCvPixel
