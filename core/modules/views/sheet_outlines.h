// Places on the sheet in front, and what its viewports show.
#pragma once

#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

// Adds the viewports that show something at that place of the sheet, as far as it is on the screen.
// eNotApplicable: none does, or the model is in front.
Zorv::ErrorStatus pointInViewports(const ZrGePoint3d& point, ZrArray<ZrDbObjectId>& viewports);

// What an object that clips a viewport leaves of it, as it is drawn now, in coordinates of the sheet: the
// first of its loops. eWrongKind: it clips none; eNotApplicable: it isn't drawn.
Zorv::ErrorStatus getClipBoundaryElaboration(ZrDbObjectId clip, ZrArray<ZrGePoint2d>& outline);
