// Between the coordinates of the drawing and those of the current viewport. Points are three doubles, in and
// out. Each answers false, and leaves the point alone, when no viewport is current. User and local
// coordinates: database/coordinates.h.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"

bool cvwtd(double* point, bool perspective = true); // world to display
bool cvdtw(double* point);                          // display to world
bool cvltd(double* point);                          // local to display
ZrGePoint2d inPicture(ZrGePoint3d local);           // display coordinates
bool cvdtwv(double* vector);
bool userToDisplay(double* point); // user to display

// Pixels of the window, y up. The local point lies in the plane of the user's coordinate system.
bool pixelToLocal(int x, int y, double* point);
bool localToPixel(const double* point, int* x, int* y);
