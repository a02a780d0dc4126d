/*
 * Decides how a pick changes a selection, and carries it out. Keys and pick mode give a merge,
 * settled turns a toggle into adding or removing once the found objects are known, and
 * kOpAddSelection or kOpRemoveSelection goes through the entries. An entry stands for a whole
 * object or for some of its parts, and both operations split it into what is known and what is
 * fresh. Places that are already held go to the journal before they change. The rest prepares
 * telemetry, input flags and the searches in windows.
 */
#include "documents/DocumentActivity.h"
#include "input/CZrGetUserInput.h"
#include "requests/request_bits.h"
#include "selection/private/journal.h"
#include "selection/private/part_filters.h"
#include "selection/private/pick_merge.h"
#include "selection/ZrQueryEntity.h"
#include "settings/preferences.h"
#include "snapping/grid_and_ortho.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"

// Shift removes where picks add up and toggles where they replace. It is asked before touch, so a
// shifted touch still removes in the first case; without Shift a finger or stylus toggles in both.
PickMerge mergeOfPick(const upacket& packet)
{
    const bool isShifted = packet.resultBits & PickKey::Other;
    const bool isTouched = packet.resultBits & (InputResult::Touch | InputResult::Stylus);
    const bool adds = isPickaddSSetAddMode() || !activity().userAnswers();
    if (isShifted && adds)
        return PickMerge::Remove;
    if (isShifted || isTouched) // a finger has no Shift
        return PickMerge::Toggle;
    return adds ? PickMerge::Add : PickMerge::Replace;
}

PickMerge settled(PickMerge merge, const SSet& found, const SSet& selected)
{
    if (merge != PickMerge::Toggle)
        return merge;
    // Only a pick that is selected already as a whole is removed. With A selected, picking A and B
    // adds B; picking both again removes both.
    return found.isContainedIn(selected) ? PickMerge::Remove : PickMerge::Add;
}

// Entries

namespace
{

ent_id withParts(const ent_id& entry, std::vector<subent_id> parts)
{
    // Without parts an entry would stand for the whole object, so the answer is a null entry.
    // Callers test its entity.
    if (parts.empty())
        return {};
    ent_id answer = entry;
    // A new list, since copies of the entry, such as those in the journal, may share the old one.
    answer.parts = std::make_shared<const std::vector<subent_id>>(std::move(parts));
    return answer;
}

class PlaceChange
{
public:
    PlaceChange(SSet& set, int place, const MergeOptions& options)
        : m_set(set), m_place(place), m_options(options)
    {
        // The journal copies what stands here now, so this has to happen before the place is
        // written or deleted.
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

// Finds the entry that removing may touch: the same object, held in the same way, whole or in
// parts. If there is none the answer is -1, so removing a whole object leaves alone what is
// selected by its parts. With duplicates the first hit may be of the other kind, and prev goes
// through the entries until one fits.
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

// Splits an entry by what the set holds of the same object. A whole object is known only if it is
// held whole. Parts are compared one by one with the parts held, and are all fresh if there are
// none. With faces 1 and 2 held, an entry of 2 and 3 gives 2 as known and 3 as fresh.
SplitEntry filterDuplicatesHelper(const SSet& set, const ent_id& entry)
{
    const ent_id& there = set.at(set.find(entry));
    if (!entry.hasParts())
        return there.entity.isNull() || there.hasParts() ? SplitEntry{{}, entry} : SplitEntry{entry, {}};
    if (!there.hasParts())
        return {{}, entry};
    std::vector<subent_id> known, fresh;
    for (const subent_id& part : *entry.parts)
        (holdsPart(*there.parts, part) ? known : fresh).push_back(part);
    return {withParts(entry, std::move(known)), withParts(entry, std::move(fresh))};
}

namespace
{

int countOf(const ent_id& entry)
{
    return entry.entity.isNull() ? 0 : entry.hasParts() ? static_cast<int>(entry.parts->size()) : 1;
}

// Without some, and with others at the end.
std::vector<subent_id> changedParts(const ent_id& entry, const std::vector<subent_id>& gone,
                                    const std::vector<subent_id>& come)
{
    std::vector<subent_id> parts = entry.hasParts() ? *entry.parts : std::vector<subent_id>();
    std::erase_if(parts, [&](const subent_id& part) { return holdsPart(gone, part); });
    parts.insert(parts.end(), come.begin(), come.end());
    return parts;
}

// With the parts that stay selected beside the new ones.
ent_id joined(const ent_id& there, const ent_id& fresh, const MergeOptions& options)
{
    if (!fresh.hasParts())
        return fresh;
    PartChange change{*fresh.parts, {}};
    if (options.partFlags)
        change = askAboutParts(there.hasParts() ? there : ent_id(), fresh, true, options.partFlags);
    // New parts join the list that is there; where the object was whole or missing, they make the
    // entry alone. Here answer comes in and otherwise goes out, the reverse of kOpRemoveSelection.
    const ent_id& base = there.hasParts() ? there : fresh;
    return withParts(base,
                     there.hasParts() ? changedParts(there, change.otherwise, change.answer) : change.answer);
}

// STRETCH moves the points of each area that an object was selected with, and all of an object that was also
// picked in another way. Most objects of a pick share both records.
class RepeatedPicks
{
public:
    void note(const ent_id& again, SSet& selected, const MergeOptions& options)
    {
        const int place = selected.find(again);
        const ent_id& there = selected.at(place);
        if (!again.selector || !there.selector || again.hasParts() || there.hasParts() ||
            there.selector->pick().type() != Selector::Crossing)
            return;
        // Made anew only when the pair changes, so that a thousand objects crossed twice still
        // share one Selector.
        if (there.selector != m_earlier || again.selector != m_later) {
            m_earlier = there.selector;
            m_both = m_later = again.selector;
            // A later crossing is copied before it gets its link to the earlier one, because other
            // entries share the original. A later pick of another type simply takes the crossing's
            // place.
            if (m_later->pick().type() == Selector::Crossing) {
                const auto both = std::make_shared<Selector>(*m_later);
                both->earlier = m_earlier;
                m_both = both;
            }
        }
        ent_id changed = there;
        changed.selector = m_both;
        if (options.journal)
            options.journal->changing(selected, place);
        selected.write(place, changed);
    }

private:
    SelectorPtr m_earlier, m_later, m_both;
};

} // namespace

int kOpAddSelection(const SSet& found, SSet& selected, const MergeOptions& options)
{
    int duplicates = 0;
    RepeatedPicks repeated;
    for (SSet::Walk entry = found.begin(); entry != found.end(); ++entry) {
        // With duplicates allowed nothing is looked up: the whole entry is fresh and goes to the
        // end.
        const int place = options.allowsDuplicates ? -1 : selected.find(*entry);
        const SplitEntry split =
            place < 0 ? SplitEntry{{}, *entry} : filterDuplicatesHelper(selected, *entry);
        duplicates += countOf(split.known);
        if (split.fresh.entity.isNull()) {
            repeated.note(*entry, selected, options);
            continue;
        }
        const ent_id changed = joined(selected.at(place), split.fresh, options);
        if (place >= 0) {
            PlaceChange change(selected, place, options);
            // The answer about parts may leave none, and then the object goes altogether.
            changed.entity.isNull() ? change.remove() : change.replaceBy(changed);
            continue;
        }
        const int added = selected.grow(changed);
        for (const ZrDbFullSubentPath& path : found.getCustomHighlight(entry.place()))
            selected.addCustomHighlight(added, path);
        if (options.highlight)
            selected.highlight(added, true);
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
        const ent_id there = selected.at(place);
        std::vector<subent_id> left;
        if (entry.hasParts()) {
            const ent_id known = filterDuplicatesHelper(selected, entry).known;
            if (known.entity.isNull())
                continue;
            PartChange change{*known.parts, {}};
            if (options.partFlags)
                change = askAboutParts(there, known, false, options.partFlags);
            left = changedParts(there, change.answer, change.otherwise);
        }
        // One of 3 faces removed leaves 2 and counts as 1. If more parts come in than go, the
        // count stays as it was instead of falling.
        removed += std::max(0, countOf(there) - static_cast<int>(left.size()));
        // For a whole object nothing is left either. A list of parts that stayed the same is not
        // written, and so puts nothing into the journal.
        if (left.empty())
            PlaceChange(selected, place, options).remove();
        else if (left != *there.parts)
            PlaceChange(selected, place, options).replaceBy(withParts(there, std::move(left)));
    }
    return removed;
}

CanvasActionTelemetryReporter::PickedObjects pickedObjects(const SSet& found, int subMode, bool isAdded)
{
    constexpr int enough = 21; // more are mixed, whatever they are
    const wchar_t* const way = subMode == SelectionSubMode::Click      ? L"Single Pick"
                               : subMode == SelectionSubMode::Window   ? L"Window"
                               : subMode == SelectionSubMode::Crossing ? L"Crossing"
                                                                       : L"Other";
    CanvasActionTelemetryReporter::PickedObjects objects{way, {}, 0, isAdded};
    if (!isTelemetryWanted())
        return objects;
    objects.count = found.count();
    for (const ent_id& each : found) {
        // count has them all; only the list stops at 21.
        if (objects.some.length() == enough)
            break;
        objects.some.append(each.entity);
    }
    return objects;
}

// Requests

unsigned unsnapped()
{
    return InputControl::NoObjectSnap | InputControl::NoRunningSnap |
           (snapgridlegacy() ? 0 : InputControl::NoDynamicInput);
}

unsigned typedWindow()
{
    return InputControl::KeepOrder | InputControl::AllowNull | unsnapped();
}

unsigned openWindow()
{
    return InputControl::FromLastPoint | InputControl::TakesRelease | typedWindow();
}

// Sides keep their order: it may tell a window from a crossing.
static SSet& searchBox(ZrQueryEntity& query, const PickedWindow& window, int flags, int rejectMask)
{
    const ZrGePoint2d from = inPicture(window.corners[0]), to = inPicture(window.corners[1]);
    flags |= window.isTyped ? QueryFlag::Exact : 0;
    if (!window.meaning)
        return query.DoBox(from, to, flags, rejectMask);
    return *window.meaning == PickedWindow::Inside ? query.DoWindow(from, to, flags, rejectMask)
                                                   : query.DoCrossing(from, to, flags, rejectMask);
}

SSet& searchDrawn(ZrQueryEntity& query, const PickedWindow& window, int flags, int rejectMask)
{
    // Polygons and fences bring an outline; any other shape is searched by its two corners.
    switch (window.shape) {
    case PickedWindow::Inside: return query.DoWPolygon(window.outline, flags, rejectMask);
    case PickedWindow::Crossing: return query.DoCPolygon(window.outline, flags, rejectMask);
    case PickedWindow::Fence: return query.DoFence(window.outline, flags, rejectMask);
    default: return searchBox(query, window, flags, rejectMask);
    }
}
