// What each answer at a selection prompt has changed, so that Undo takes back whole answers.
#pragma once

#include "selection/SSet.h"

class SelectionJournal
{
public:
    // An answer takes entries away first, and adds others from that place on then.
    void begin() { m_steps.emplace_back(); }
    void removing(int place, const ent_id& entry) { m_steps.back().removed.emplace_back(place, entry); }
    void end(const SSet& set, int firstAdded);

    bool undo(SSet& set, bool highlight); // false: nothing is left to take back

private:
    struct Step {
        int firstAdded = 0, behindAdded = 0;
        std::vector<std::pair<int, ent_id>> removed;
    };
    std::vector<Step> m_steps;
};
