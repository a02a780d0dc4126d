// Hatches go on filling regions whole that they have filled so, in however many pieces these are now.
#pragma once

#include "hatch/followed_areas.h"

// What their regions have taken in beside stays empty. What is left to follow comes back.
ChangedBoundary followWholeRegions(ZrDbHatch& hatch, ChangedBoundary changed);
