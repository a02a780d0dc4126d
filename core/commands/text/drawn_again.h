// Whoever draws again all of what was erased means the same: what had lost it follows that.
#pragma once

#include "runtime/ZrDbObjectId.h"

class LaterObjects;

bool isSurface(ZrDbObjectId id);
void tieToDrawnAgain(ZrDbObjectId ties, LaterObjects& later);
void followDrawnAgain(ZrDbObjectId surface, LaterObjects& later);
