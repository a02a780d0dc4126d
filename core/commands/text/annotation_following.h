// Dimensions that wait to follow what they measure, by their ties (ZrDbDimAssoc).
#pragma once

#include "runtime/ZrDbObjectId.h"

void keepFollowedAsItWas(const ZrDbObject* object); // before it changes
void forgetFollowedAsItWas(ZrDbObjectId part);      // in the block from which it was copied
void keepFollowedMove(const ZrDbObject* object, const ZrGeMatrix3d& move);
void keepFollowedPartsMoved(ZrDbObjectId object);             // and nothing was cut off
void keepFollowedRemade(const ZrDbBlockReference* reference); // it shows something else
void keepFollowedStretched(const ZrDbObject& object);         // by a window, whether that changes it or not
bool dimensionWaits(ZrDbObjectId ties);
bool leaveDimension(ZrDbObjectId ties);     // as it is. False: it didn't wait
bool followDimensionNow(ZrDbObjectId ties); // now. False: it didn't wait
