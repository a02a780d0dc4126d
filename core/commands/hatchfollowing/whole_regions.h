// Hatches go on filling regions whole that they have filled so, in however many pieces these are now.
#pragma once

#include "hatchfollowing/followed_areas.h"

// What their regions have taken in beside stays empty. What is left to follow comes back.
ChangedBoundary followWholeRegions(ZrDbHatch& hatch, ChangedBoundary changed);

// The hatch was made of these objects alone. Regions say themselves what they fill, also in their own holes.
bool showsRegionsWhole(const ZrDbHatch& hatch, const ZrDbObjectIdArray& objects);
