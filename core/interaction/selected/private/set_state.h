#pragma once

#include <map>

#include "database/presence.h"
#include "selected/private/EntityIndex.h"
#include "selected/SSet.h"

struct SSet::State {
    std::vector<ent_id> entries;
    mutable EntityIndex index;
    std::map<int, std::vector<ZrDbFullSubentPath>> customHighlights; // by place
    bool hasIndex = true;
    bool mayHaveParts = false; // some entries; as a rule none has, and a million needn't be looked at
    int empty = 0;             // places
    int before = 0;            // those at the start that are empty
    struct Count {
        int entries = 0; // −1: not counted
        unsigned presenceChanges = zr::presenceChanges();
    };
    mutable Count counted;
    struct Nth { // near the entry that was asked for last: up to that place stands so many, and one
        int number = -1, place = -1;
        unsigned presenceChanges = 0;
    };
    mutable Nth nth;

    bool holds(int place) const
    {
        return place >= 0 && place < static_cast<int>(entries.size()) && !entries[place].entity.isNull();
    }
};
