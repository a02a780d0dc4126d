// Outlines that were chosen in a block or reference stay what a hatch fills when that shows something new,
// whatever runs across them.
#pragma once

#include "hatchfollowing/followed_areas.h"

// False: some were traced from a place within, or can't be told among what is shown now. All is as it was.
bool followBlockOutlines(std::vector<ZrDbHatchLoop>& loops, const ZrGeVector3d& normal,
                         const ChangedBoundary& changed);
