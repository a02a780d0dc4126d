// What object snap finds, for modules that draw their own marks.
#pragma once

#include "base/forward.h"
#include "geometry/points.h"
#include "input/ZrEdOsnapDisabler.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbFullSubentPath;

// The object to which the pointer snaps, down to its edge. Null: of the current document.
Zorv::ErrorStatus zredGetCurrentOsnapCandidate(ZrApDocument* document, ZrDbFullSubentPath& path);
// What the pointer follows: bits of SnapMode, and of PointHistory. Nothing: both stay as they are.
Zorv::ErrorStatus zredGetCurrentDizuDiveModes(int& modes, int& history);
// From the coordinates of what is being drawn, or asked for its places, to local ones; in place.
void zredCvent2l(double* point);
// Whatever stands at a point in the world, also beside the screen.
Zorv::ErrorStatus zredGetEntitiesAtPoint(const ZrGePoint3d& point, ZrArray<ZrDbObjectId>& ids);

// For who doesn't know the class: object snap rests until it is released.
ZrEdOsnapDisabler* zrediGetOsnapDisabler(bool also3d);
void zrediReleaseOsnapDisabler(ZrEdOsnapDisabler* disabler);

// A cross at a world point, through which the pointer may track.
bool zrcoreDizudiveMarkerPointAdd(const ZrGePoint3d& point);
void zrcoreDizudiveMarkerPauseTimeSet(int milliseconds);
