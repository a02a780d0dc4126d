/*
 * Remembers what a selection was before each step, so that steps can be taken back one at a time,
 * the last first. Entries that a step changes are copied by changing beforehand; those it appends
 * are known only by their range, which end closes. undo takes the last step off the list, asks the
 * filters if there are any, deletes the appended range and then writes the copies back.
 */
#include "selection/private/journal.h"

void SelectionJournal::changing(const SSet& set, int place)
{
    Step& step = m_steps.back();
    if (step.firstAdded < 0 || place < step.firstAdded) // else it goes as a whole
        step.changes.push_back({place, set.at(place), set.getCustomHighlight(place)});
}

void SelectionJournal::end(const SSet& set)
{
    Step& step = m_steps.back();
    // A step that appended nothing gets two equal negative bounds, and the loops in undo do
    // nothing.
    step.behindAdded = step.firstAdded < 0 ? step.firstAdded : std::max(step.firstAdded, set.node_count());
    if (step.changes.empty() && step.firstAdded == step.behindAdded)
        m_steps.pop_back();
}

bool SelectionJournal::undo(SSet& set, bool highlight, const SelectionFilters& filters)
{
    if (m_steps.empty())
        return false;
    const Step step = std::move(m_steps.back());
    m_steps.pop_back();

    SSet leaving, returning;
    if (filters.areAny()) {
        SelectionAnswer undoing;
        undoing.flags = SelectionFilterFlag::Undo;
        for (int place = step.firstAdded; place < step.behindAdded; ++place)
            leaving.grow(set.at(place));
        for (const Change& change : step.changes)
            returning.grow(change.before);
        if (!leaving.is_empty())
            filters.beforeRemoving(set, leaving, undoing);
        if (!returning.is_empty())
            filters.beforeAdding(set, returning, undoing);
    }
    for (int place = step.behindAdded - 1; place >= step.firstAdded; --place)
        if (!filters.areAny() || leaving.find(set.at(place)) >= 0)
            set.del_ind(place, highlight);
    // Backwards, so that a place that changed twice ends with its oldest copy.
    for (auto change = step.changes.rbegin(); change != step.changes.rend(); ++change) {
        if (filters.areAny() && returning.find(change->before) < 0)
            continue;
        if (highlight)
            set.highlight(change->place, false);
        set.write(change->place, change->before);
        for (const ZrDbFullSubentPath& path : change->customHighlight)
            set.addCustomHighlight(change->place, path);
        if (highlight)
            set.highlight(change->place, true);
    }
    return true;
}
