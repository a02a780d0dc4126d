// CVADD, CVREMOVE and CVREBUILD for surfaces: their control points come and go by rows.
#pragma once

#include "runtime/ZrDbObjectId.h"

bool isSplineSurface(ZrDbObjectId id);
void addSurfacePoints(ZrDbObjectId id);
void removeSurfacePoints(ZrDbObjectId id);
void rebuildSurface(ZrDbObjectId id);
void rebuildSurfaceAsSet(ZrDbObjectId id); // as the REBUILD variables say
