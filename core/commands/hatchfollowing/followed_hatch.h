// All that one hatch does to follow: it turns, moves and looks for its boundary.
#pragma once

#include "hatchfollowing/following_round.h"
#include "hatchfollowing/hatch_change.h"

bool followChange(ZrDbObjectId hatch, HatchChange& change, FollowingRound& round); // false: not yet
