// Patterns that the user drops on the drawing.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrString.h"

// Fills the area round the point with a pattern of that file. False: nothing can be filled there, as the user
// was told, or there is no such pattern.
bool RenderHatch(const ZrString& fileName, const ZrString& patternName, const ZrGePoint3d& localPoint);
bool renderHatch(const ZrString& fileName, const ZrGePoint3d& localPoint); // the first pattern that it has
