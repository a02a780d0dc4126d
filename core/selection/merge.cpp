/*
 * Decides how found objects change a selection and carries it out. The keys held at a pick give
 * the merge, settled turns a toggle into adding or removing once the found set is known, and the
 * two kOp functions add or remove entry by entry. An entry holds a whole object or some of its
 * parts, and parts are compared and counted singly. If there is a journal, it is told before a
 * filled place changes.
 */
#include "input/CZrGetUserInput.h"
#include "selection/private/journal.h"
#include "selection/private/pick_merge.h"
#include "selection/ZrQueryEntity.h"
#include "settings/preferences.h"
#include "snapping/grid_and_ortho.h"
#include "variables/system_variables.h"

PickMerge mergeOfPick(const upacket& packet)
{
    const bool isShifted = packet.resultBits & PickKey::Other;
    if (isPickaddSSetAddMode() || !was_interactive(false, false))
        return isShifted ? PickMerge::Remove : PickMerge::Add;
    return isShifted ? PickMerge::Toggle : PickMerge::Replace;
}

PickMerge settled(PickMerge merge, const SSet& found, const SSet& selected)
{
    if (merge != PickMerge::Toggle)
        return merge;
    // With A and B selected, finding A and B removes both; finding B and C adds C and leaves B
    // selected.
    return found.isContainedIn(selected) ? PickMerge::Remove : PickMerge::Add;
}

// Entries

namespace
{

ent_id withParts(const ent_id& entry, std::vector<subent_id> parts)
{
    if (parts.empty())
        return {};
    ent_id answer = entry;
    answer.parts = std::make_shared<const std::vector<subent_id>>(std::move(parts));
    return answer;
}

// The entry must have parts, as the list is read without a test. Selector and marker don't count
// in the comparison.
bool holdsPart(const ent_id& entry, const subent_id& part)
{
    return std::ranges::any_of(*entry.parts, [&](const subent_id& own) { return own.id == part.id; });
}

// The place of the same object, whole or in parts as the entry is. The last one, where it stands twice.
int placeOfKind(const SSet& set, const ent_id& entry, bool allowsDuplicates)
{
    int place = set.find(entry);
    if (allowsDuplicates && place >= 0) {
        place = -1;
        for (const ent_id* other = set.prev(place); other; other = set.prev(place))
            if (*other == entry && other->hasParts() == entry.hasParts())
                return place;
    }
    return set.at(place).hasParts() == entry.hasParts() ? place : -1;
}

// One change of one filled place. The journal is told on construction, while the old entry still
// stands there, so this is set up just before the change.
class PlaceChange
{
public:
    PlaceChange(SSet& set, int place, const MergeOptions& options)
        : m_set(set), m_place(place), m_options(options)
    {
        if (options.journal)
            options.journal->changing(set, place);
    }
    void replaceBy(const ent_id& entry)
    {
        if (m_options.highlight)
            m_set.highlight(m_place, false);
        m_set.write(m_place, entry);
        if (m_options.highlight)
            m_set.highlight(m_place, true);
    }
    void remove() { m_set.del_ind(m_place, m_options.highlight); }

private:
    SSet& m_set;
    const int m_place;
    const MergeOptions& m_options;
};

} // namespace

// Splits an entry into what the set knows and what is new. With parts 1 and 2 in the set, an entry
// of 2 and 3 gives 2 as known and 3 as new. A whole object against parts, or parts against a whole
// object, is new altogether.
SplitEntry filterDuplicatesHelper(const SSet& set, const ent_id& entry)
{
    const ent_id& there = set.at(set.find(entry));
    if (!entry.hasParts())
        return there.entity.isNull() || there.hasParts() ? SplitEntry{{}, entry} : SplitEntry{entry, {}};
    if (!there.hasParts())
        return {{}, entry};
    std::vector<subent_id> known, fresh;
    for (const subent_id& part : *entry.parts)
        (holdsPart(there, part) ? known : fresh).push_back(part);
    return {withParts(entry, std::move(known)), withParts(entry, std::move(fresh))};
}

int kOpAddSelection(const SSet& found, SSet& selected, const MergeOptions& options)
{
    int duplicates = 0;
    for (SSet::Walk entry = found.begin(); entry != found.end(); ++entry) {
        const int place = options.allowsDuplicates ? -1 : selected.find(*entry);
        if (place < 0) {
            // Needs no word to the journal, whose end takes in added entries as a range of places.
            const int added = selected.grow(*entry);
            for (const ZrDbFullSubentPath& path : found.getCustomHighlight(entry.place()))
                selected.addCustomHighlight(added, path);
            if (options.highlight)
                selected.highlight(added, true);
            continue;
        }
        const auto [known, fresh] = filterDuplicatesHelper(selected, *entry);
        if (!known.entity.isNull())
            duplicates += known.hasParts() ? static_cast<int>(known.parts->size()) : 1;
        if (fresh.entity.isNull())
            continue;
        // Parts are joined to parts. Otherwise the new entry takes the place over, a whole object
        // from its parts or the other way round.
        ent_id changed = fresh;
        if (const ent_id& there = selected.at(place); there.hasParts() && fresh.hasParts()) {
            std::vector<subent_id> parts = *there.parts;
            parts.insert(parts.end(), fresh.parts->begin(), fresh.parts->end());
            changed = withParts(there, std::move(parts));
        }
        PlaceChange(selected, place, options).replaceBy(changed);
    }
    return duplicates;
}

int kOpRemoveSelection(const SSet& found, SSet& selected, const MergeOptions& options)
{
    int removed = 0;
    for (const ent_id& entry : found) {
        const int place = placeOfKind(selected, entry, options.allowsDuplicates);
        if (place < 0)
            continue;
        // Of parts 1, 2 and 3, an entry of 2 and 4 leaves 1 and 3, and removed grows by one. For a
        // whole object nothing is left and it counts as one.
        std::vector<subent_id> left;
        if (entry.hasParts())
            std::ranges::copy_if(*selected.at(place).parts, std::back_inserter(left),
                                 [&](const subent_id& part) { return !holdsPart(entry, part); });
        const int before = entry.hasParts() ? static_cast<int>(selected.at(place).parts->size()) : 1;
        removed += before - static_cast<int>(left.size());
        // An entry whose last part goes leaves the set. If no part matched, nothing is written and
        // the journal hears nothing.
        if (left.empty())
            PlaceChange(selected, place, options).remove();
        else if (static_cast<int>(left.size()) < before)
            PlaceChange(selected, place, options).replaceBy(withParts(selected.at(place), std::move(left)));
    }
    return removed;
}

// Requests

unsigned unsnapped()
{
    return InputControl::NoObjectSnap | InputControl::NoRunningSnap |
           (snapgridlegacy() ? 0 : InputControl::NoDynamicInput);
}

unsigned openWindow()
{
    return InputControl::FromLastPoint | InputControl::KeepOrder | InputControl::TakesRelease | unsnapped();
}

// The set comes out of the query, so the query has to live as long as the answer is used.
SSet& searchDrawn(ZrQueryEntity& query, const PickedWindow& window, int flags, int rejectMask)
{
    switch (window.shape) {
    case PickedWindow::Inside: return query.DoWPolygon(window.outline, flags, rejectMask);
    case PickedWindow::Crossing: return query.DoCPolygon(window.outline, flags, rejectMask);
    case PickedWindow::Fence: return query.DoFence(window.outline, flags, rejectMask);
    default: return query.DoBox(window.from, window.to, flags, rejectMask);
    }
}
