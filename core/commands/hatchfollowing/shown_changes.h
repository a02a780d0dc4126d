// References and blocks that show something new: their hatches follow as if all of it lay in one drawing, by
// the same rules.
#pragma once

#include <optional>

#include "hatchfollowing/following_round.h"
#include "hatchfollowing/hatch_change.h"

bool showsOthersOnly(const HatchChange& change); // references do, and lie where they were
// False: the hatch may find its boundary again before the program ends. Nothing: nobody knows what has
// bounded it there, or something else has changed as well.
std::optional<bool> followShownChange(ZrDbObjectId hatch, const HatchChange& change, FollowingRound& round);
// Of what bounds a hatch that stays as it is, where another drawing has taken the place of a file: the next
// save of that one is followed by them.
void keepNewNames(ZrDbObjectId hatch, const HatchChange& change, ShownParts& shown);
