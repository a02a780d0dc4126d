// A block that is far too large or too small for the view gets a view that fits: JIGZOOMMIN and JIGZOOMMAX
// say, in percent of the view's height, how large it may look.
#pragma once

#include "geometry/points.h"

class ZrDbBlockReference;

bool zoomWhileInsert(const ZrDbBlockReference& reference, const ZrGePoint3d& place); // true: the view changed
