// Hatches that follow one after the other, and what is told of them at the end.
#pragma once

#include <map>
#include <set>

#include "hatch/shown_parts.h"
#include "hatchfollowing/earlier_areas.h"
#include "notices/following.h"

// Of each region or solid that has taken in others, as they were before.
using HatchesOfUnited = std::map<ZrDbObjectId, std::map<ZrDbObjectId, std::vector<ZrDbHatchLoop>>>;

struct FollowingRound {
    const RestOfChanges& rest;
    LaterObjects later;
    EarlierAreas& earlier;
    const HatchesOfUnited& hatchesOfUnited;
    std::set<ZrDbObjectId> incomplete = {}; // they have lost holes, or more
    std::set<ZrDbObjectId> behind = {};     // until their layers are open
    std::map<unsigned, int> reasons = {};   // why some stay behind, and how many
    ShownParts shown = {};
    bool hasJumped = false; // the last one, to other edges of a solid: it stays as it is

    void tell() const;
};
