// BOUNDARY: closed polylines round areas that the user points into.
#pragma once

#include <memory>

#include "boundaries/traced_area.h"
#include "runtime/status.h"

class ZrDbEntity;
class ZrDbPolyline;
class ZrGeCurve2d;
class ZrGeMatrix3d;
class ZrGePoint3d;
class ZrGeVector3d;

// In the user's plane, at that elevation. Null: one of its curves is neither straight nor round.
std::unique_ptr<ZrDbPolyline> polylineOf(const TracedLoop& loop, double elevation);
// A line, circle, ellipse or spline of its own, or a part of one. In its plane, at height 0.
std::unique_ptr<ZrDbEntity> entityOf(const ZrGeCurve2d& curve);
// All that it takes, in the world: one polyline, or its curves.
std::vector<std::unique_ptr<ZrDbEntity>> entitiesOf(const TracedLoop& loop, double elevation);
// Areas reach to the middle of wide polylines. Who sees a track or a wall expects its edge. Once a command.
void tellIfWide(const ZrDbObjectIdArray& boundary);
void tellThatWidthIsLost(); // surfaces are made of such lines
void tellIfWidthIsLost(const ZrDbObjectIdArray& lines);
