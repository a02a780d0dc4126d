// What is asked from below about the place of the pointer. Whoever knows follows, and answers in the last
// value.
#pragma once

#include "base/Notice.h"
#include "geometry/points.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

// What lies at a local point, for those who watch input.
extern Notice<const ZrGePoint3d&, ZrArray<ZrDbObjectId>& /*objects*/> objectsAreWantedAt;

// The user has drawn a box at the prompt, between two corners in display coordinates. What lies over the
// drawing may take it before the objects.
extern Notice<const ZrGePoint2d&, const ZrGePoint2d&, bool& /*isTaken*/> boxIsDrawn;
