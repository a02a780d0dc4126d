// Hatches follow their boundaries at the end of each command: until then both may be on their way.
#pragma once

#include "database/ZrDbObject.h"

// When the command has ended. What changed: an object of the boundary, or the hatch itself, which was moved.
void followBoundaryLater(ZrDbObjectId hatch, ZrDbObjectId changed);
bool hatchWaits(ZrDbObjectId hatch);
bool leaveHatch(ZrDbObjectId hatch);        // whatever has changed. False: it didn't wait
bool followBoundaryNow(ZrDbObjectId hatch); // false: it didn't wait
