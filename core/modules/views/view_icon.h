// The icon of a coordinate system for views that programs make themselves. It belongs to who made it.
#pragma once

#include "geometry/points.h"

class ZrGiDrawable;
class ZrGsView;

// In the corner of the view, or at the origin as long as it is seen whole there. 0: it is made.
int zrgsiMakeIcon(ZrGsView* view, const ZrGePoint3d& origin, const ZrGeVector3d& xAxis,
                  const ZrGeVector3d& yAxis, const ZrGeVector3d& zAxis, bool atOrigin, ZrGiDrawable*& icon);
