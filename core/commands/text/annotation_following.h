// Dimensions that wait to follow what they measure, by their ties (ZrDbDimAssoc).
#pragma once

#include "runtime/ZrDbObjectId.h"

void keepFollowedAsItWas(const ZrDbObject* object); // before it changes
void keepFollowedMove(const ZrDbObject* object, const ZrGeMatrix3d& move);
void keepFollowedRemade(const ZrDbBlockReference* reference); // it shows something else
bool dimensionWaits(ZrDbObjectId ties);
bool leaveDimension(ZrDbObjectId ties);     // as it is. False: it didn't wait
bool followDimensionNow(ZrDbObjectId ties); // now. False: it didn't wait
