// Hatches follow their boundaries as soon as these have come to rest. Whoever changes or replaces edges tells
// it here.
#pragma once

#include "database/ZrDbObject.h"

// When the command has ended. What changed: an object of the boundary, or the hatch itself, which was moved.
void followBoundaryLater(ZrDbObjectId hatch, ZrDbObjectId changed);
// Once the curve is erased, hatches follow what has come in its place, and texts tell of that.
void handFollowersOver(ZrDbObjectId curve, const ZrDbObjectIdArray& heirs);
void handHatchesOver(ZrDbObjectId edge, const ZrDbObjectIdArray& heirs); // alone
void keepHatchMove(ZrDbObjectId hatch, const ZrGeMatrix3d& move);
void takeHatchAway(ZrDbObjectId hatch);            // STRETCH moves it as a whole: what bounds it may stay
void noteChangeBesideHatches(ZrDbObjectId object); // it may have moved along with an edge
void keepBoundaryPlace(const ZrDbObject* object);  // before it changes
void keepBoundaryMove(const ZrDbObject* object, const ZrGeMatrix3d& move);
void keepBoundaryRemade(const ZrDbBlockReference* reference); // it shows something else
bool hatchWaits(ZrDbObjectId hatch);
bool leaveHatch(ZrDbObjectId hatch);        // whatever has changed. False: it didn't wait
bool followBoundaryNow(ZrDbObjectId hatch); // false: it didn't wait
