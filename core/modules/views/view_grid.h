// A grid of lines for views that programs make themselves. The grid belongs to who made it.
#pragma once

#include "geometry/points.h"

class ZrCmEntityColor;
class ZrGiDrawable;
class ZrGsView;

// It covers the rectangle, in the plane of the two axes and so much above it. Spacing is that of the brighter
// lines, of which so many others make one. Tinted lines have a colour for each axis. 0: it is made.
int zrgsiMakeGrid(ZrGsView* view, const ZrGePoint3d& origin, const ZrGeVector3d& xAxis,
                  const ZrGeVector3d& yAxis, const ZrGeVector3d& zAxis, const ZrGePoint2d& from,
                  const ZrGePoint2d& to, const ZrGePoint2d& spacing, const ZrGePoint2d& base, double angle,
                  double elevation, int majorX, int majorY, bool isNeverFiner, bool setsColours,
                  bool drawsAxes, const ZrCmEntityColor& minor, const ZrCmEntityColor& major,
                  const ZrCmEntityColor& axis, int tintsMinor, int tintsMajor, int tintsAxis,
                  ZrGiDrawable*& grid);
// Other drawables stay as they are.
void zrgsiUpdateGridColor(bool drawsAxes, const ZrCmEntityColor& minor, const ZrCmEntityColor& major,
                          const ZrCmEntityColor& axis, int tintsMinor, int tintsMajor, int tintsAxis,
                          ZrGiDrawable*& grid);
