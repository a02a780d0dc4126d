/*
 * Takes a selection back step by step: end notes which places a step filled and drops a step that
 * changed nothing, and undo empties those places and restores the entries that were changed.
 */
#include "selection/private/journal.h"

void SelectionJournal::end(const SSet& set, int firstAdded)
{
    m_steps.back().firstAdded = firstAdded;
    m_steps.back().behindAdded = set.node_count();
    if (m_steps.back().removed.empty() && firstAdded == set.node_count())
        m_steps.pop_back();
}

bool SelectionJournal::undo(SSet& set, bool highlight)
{
    if (m_steps.empty())
        return false;
    const Step step = std::move(m_steps.back());
    m_steps.pop_back();
    for (int place = step.behindAdded - 1; place >= step.firstAdded; --place)
        set.del_ind(place, highlight);
    // Backwards, so that a place changed twice in one step ends with its oldest entry.
    for (auto removed = step.removed.rbegin(); removed != step.removed.rend(); ++removed) {
        set.write(removed->first, removed->second);
        if (highlight)
            set.highlight(removed->first, true);
    }
    return true;
}
