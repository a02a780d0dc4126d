// What each answer at a selection prompt has changed, so that Undo takes back whole answers.
#pragma once

#include "selected/SSet.h"
#include "selection/private/filter_notices.h"

class SelectionJournal
{
public:
    // An answer changes some places first; from then on what it adds stands behind all others.
    void begin() { m_steps.emplace_back(); }
    void changing(const SSet& set, int place);
    void adding(const SSet& set) { m_steps.back().firstAdded = set.node_count(); }
    void end(const SSet& set);

    // False: nothing is left to take back. Filters may keep what an answer has added.
    bool undo(SSet& set, bool highlight, const SelectionFilters& filters);

private:
    struct Change {
        int place;
        ent_id before;
        std::vector<ZrDbFullSubentPath> customHighlight;
    };
    struct Step {
        std::vector<Change> changes;
        int firstAdded = -1, behindAdded = 0; // −1: nothing yet
    };
    std::vector<Step> m_steps;
};
