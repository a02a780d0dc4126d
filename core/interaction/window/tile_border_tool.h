#pragma once

#include "runtime/ZrPoint.h"

class ZrApViewImp;

// A press on a line between the tiles of model space, while no command runs: the line follows the pointer
// until the release. False: there is none.
bool pressTileBorder(ZrApViewImp& view, unsigned keyFlags, const ZrPoint<int>& point);
// The same drag at once, for hosts and modules: places are shares of the drawing area, from below.
void zredViewportResize(float x0, float y0, float x1, float y1, bool cuts);
unsigned tileBorderCursor(const ZrApViewImp& view, const ZrPoint<int>& point); // over such a line; else 0
