// Slates end at the roof's edges. The walls on which these lie have bounded them, too, until one of both has
// moved.
#pragma once

#include <vector>

#include "hatchfollowing/earlier_areas.h"
#include "notices/followed_changes.h"

class ZrDbHatch;

// Unties the hatch from solids that have moved otherwise than the one whose face it fills, and tells which.
// `moveOf` tells of those that stay that they have moved by nothing.
std::vector<ZrDbObjectId> leaveOtherSolids(ZrDbHatch& hatch, const MoveOf& moveOf);

// In plans hatches end at all edges that are seen from above, and the upper end of a tapered column lies over
// its foot. What has filled faces of solids goes on filling these, whatever `areas` it has found so. Nothing:
// it filled none, or nobody knows where they are. None: another solid has the place that was clicked.
std::optional<Following> followFaces(ZrDbHatch& hatch, const HatchedArea& before, Following areas,
                                     const ChangedBoundary& changed, const LaterObjects& later);
