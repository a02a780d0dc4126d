// A hatch looks for what bounds it now.
#pragma once

#include "hatchfollowing/following_round.h"
#include "hatchfollowing/hatch_change.h"

Following followAreas(ZrDbHatch& hatch, const ChangedBoundary& changed, FollowingRound& round);
// What has lost its boundary stays as it is. False: it may find it again before the program ends.
bool followNewBoundary(ZrDbHatch& hatch, const HatchChange& change, FollowingRound& round);
// What was left behind may bound it there as well: a wall is moved between two others.
bool isBoundedThere(ZrDbHatch& hatch, const HatchChange& change, FollowingRound& round);
// Holes and all. True: something had left it before, or come in, and it is as it was then.
bool comesBackAlong(ZrDbHatch& hatch, const HatchChange& change, FollowingRound& round);
// As if they had always belonged to its boundary. Where that can't be, it covers them.
void leaveOut(const ZrDbObjectIdArray& objects, ZrDbHatch& hatch, FollowingRound& round);
void stayAlone(ZrDbHatch& hatch); // until it is bound as it was
