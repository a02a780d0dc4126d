// Texts for which hatches leave room: only where they are seen.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class ZrViewport;

// That of an object at a place of a plane with that normal: blocks may show several. What lies on layer 0 of
// a block is seen where `layerOfBlock` is; -1: it lies in none.
bool showsTextAt(const ZrGePoint3d& place, const ZrGeVector3d& normal, ZrDbObjectId object,
                 ZrViewport& viewport, int layerOfBlock);
