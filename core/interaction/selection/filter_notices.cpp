/*
 * Tells the selection filters of the current input point manager how a selection proceeds, and
 * lets them change it. Filters of the role AddAndRemove hear of what is about to be added or
 * removed and of answers that found nothing; those of the role End hear of the beginning, the
 * keywords and the end. Changes come back in two ways: for additions and at the end through the
 * service, which is applied after each filter, and for removals through arrays of numbers in
 * Numbered, from which the set is built anew.
 */
#include "selection/private/filter_notices.h"

#include <map>
#include <set>

#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/group_lists.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selection/private/pick_merge.h"
#include "selection/ZrEdSelectionSet.h"
#include "selection/ZrQueryEntity.h"

using ServiceNotice = ZrEdSelectionSetService::Notice;

// Only these three flags have a counterpart for filters; other bits of the argument are dropped
// here.
SelectionFilters::SelectionFilters(int flags)
    : m_flags((flags & SelectionFlag::AllowsDuplicates ? SelectionFilterFlag::Duplicates : 0) |
              (flags & SelectionFlag::Nested ? SelectionFilterFlag::Nested : 0) |
              (flags & SelectionFlag::Single ? SelectionFilterFlag::Single : 0))
{
}

namespace
{

// A filter may leave while it is asked.
template <class Ask> void askFilters(int role, Ask ask)
{
    ZrEdImpInputPointManager* const manager = currentInputPointManager();
    if (!manager)
        return;
    // Goes through a copy, as the manager's list may change during a call. The check before each
    // call leaves out a filter that has been taken off the list meanwhile; one that was added has
    // to wait for the next notice.
    for (ZrEdSSGetFilter* filter : std::vector<ZrEdSSGetFilter*>(manager->selectionFilters(role)))
        if (std::ranges::count(manager->selectionFilters(role), filter))
            ask(*filter);
}

bool hasFilters(int role)
{
    ZrEdImpInputPointManager* const manager = currentInputPointManager();
    return manager && !manager->selectionFilters(role).empty();
}

// Some of the selected objects, by their numbers from the last one on, and of each the parts by number; none
// named: all of it.
class Numbered
{
public:
    explicit Numbered(const SSet& selected) : m_selected(selected)
    {
        // From -1 on, prev gives the last entry first, so number 0 in ids and m_places is the
        // object selected last.
        int place = -1;
        while (const ent_id* entry = selected.prev(place)) {
            m_places.push_back(place);
            ids.append(entry->entity);
        }
    }

    void add(const SSet& found, bool allowsDuplicates)
    {
        for (const ent_id& entry : found) {
            const int place = placeOfKind(m_selected, entry, allowsDuplicates);
            // Places fall from front to back, hence the search with greater. If m_places is 5, 2,
            // 0, an entry at place 2 gets the number 1, which is also its index in ids.
            const auto own = std::ranges::lower_bound(m_places, place, std::greater());
            // What isn't selected can't be removed and gets no number.
            if (place < 0 || own == m_places.end())
                continue;
            objects.append(static_cast<int>(own - m_places.begin()));
            // Appended for each object, so that parts and objects stay in step. If it remains
            // empty, named() takes the whole entry.
            parts.append({});
            const auto& selected = m_selected.at(place).parts;
            // Notes positions within the selected entry, not the ids of the parts: if parts 4, 7
            // and 9 are selected and 9 and 4 are found, the list becomes 0, 2.
            for (int i = 0; entry.hasParts() && i < static_cast<int>(selected->size()); ++i)
                if (std::ranges::any_of(*entry.parts,
                                        [&](const subent_id& part) { return part.id == (*selected)[i].id; }))
                    parts.last().append(i);
        }
    }

    SSet named() const
    {
        // Merges an object that is named twice: the number 1 with part 0 and again with part 2
        // gives one entry with both parts. The numbers come from filters, so each is held against
        // its range before use.
        std::map<int, std::set<int>> wanted;
        for (int i = 0; i < objects.length(); ++i)
            if (objects[i] >= 0 && objects[i] < static_cast<int>(m_places.size())) {
                std::set<int>& own = wanted[objects[i]];
                // A filter may have added an object without a list of parts; it then counts as
                // named whole.
                if (i < parts.length())
                    own.insert(parts[i].begin(), parts[i].end());
            }
        SSet set;
        for (const auto& [number, own] : wanted) {
            ent_id entry = m_selected.at(m_places[static_cast<std::size_t>(number)]);
            if (entry.hasParts() && !own.empty()) {
                std::vector<subent_id> some;
                for (const int part : own)
                    if (part >= 0 && part < static_cast<int>(entry.parts->size()))
                        some.push_back((*entry.parts)[static_cast<std::size_t>(part)]);
                // Parts were named but none of them exists. Going on would take the whole object,
                // which nobody asked for.
                if (some.empty())
                    continue;
                // A new list, because the copied entry still shares the old one with the
                // selection.
                entry.parts = std::make_shared<const std::vector<subent_id>>(std::move(some));
            }
            set.grow(entry);
        }
        return set;
    }

    ZrDbObjectIdArray ids;
    ZrArray<int> objects;
    ZrArray<ZrArray<int>> parts;

private:
    // The caller's set: it must outlive this object and keep its places until named() is through.
    const SSet& m_selected;
    std::vector<int> m_places; // the last one first
};

ValueList listOf(const std::vector<ZrGePoint3d>& points)
{
    ValueListBuilder list;
    for (const ZrGePoint3d& point : points)
        std::copy_n(point.data(), 3, list.add(RT3DPOINT).pointValue);
    return list.take();
}

} // namespace

void SelectionFilters::atBegin() const
{
    constexpr int controls = 1; // none, as applications have them
    askFilters(SelectionFilterRole::End, [](ZrEdSSGetFilter& filter) {
        filter.beginSSGet(L"", controls, L"", L"", ZrArray<ZrGePoint3d>(), nullptr);
    });
}

// While the user selects

bool SelectionFilters::areAny() const
{
    return hasFilters(SelectionFilterRole::AddAndRemove);
}

ZrEdSelectionSetService::Uncounted SelectionFilters::beforeAdding(SSet& selected, SSet& found,
                                                                  const SelectionAnswer& answer) const
{
    ZrEdSelectionSetService service(ServiceNotice::Adding, answer, selected, found);
    if (m_flags & SelectionFilterFlag::Duplicates)
        service.allowDuplicates();
    // Both lists of ids are made anew for each filter, after the changes of the one before were
    // applied, so a later filter sees what the earlier ones left.
    askFilters(SelectionFilterRole::AddAndRemove, [&](ZrEdSSGetFilter& filter) {
        filter.ssgetAddFilter(m_flags | answer.flags, service, selected.ids(), found.ids());
        service.apply();
    });
    return service.uncounted;
}

void SelectionFilters::beforeRemoving(SSet& selected, SSet& found, const SelectionAnswer& answer) const
{
    Numbered removed(selected);
    removed.add(found, m_flags & SelectionFilterFlag::Duplicates);
    ZrEdSelectionSetService service(ServiceNotice::Removing, answer, selected, found);
    const ZrDbObjectIdArray ids = found.ids();
    // The filters share one pair of arrays, so each goes on from the numbers that the one before
    // left, while ids keeps what was found at first. The service isn't applied here, since the
    // numbers carry the answer.
    askFilters(SelectionFilterRole::AddAndRemove, [&](ZrEdSSGetFilter& filter) {
        filter.ssgetRemoveFilter(m_flags | answer.flags, service, removed.ids, ids, removed.objects,
                                 removed.parts);
    });
    // Happens without any filter, too: found then loses what wasn't selected and is ordered from
    // the last selected object on.
    found = removed.named();
}

void SelectionFilters::failed(bool adds, SSet& selected, SSet& found, const SelectionAnswer& answer) const
{
    if (!areAny())
        return;
    // Has to live until all filters were asked, as they get only a bare pointer into it.
    const ValueList places = listOf(answer.points);
    const int flags = m_flags | answer.flags;
    if (adds) {
        const ZrDbObjectIdArray ids = selected.ids();
        ZrEdSelectionSetService service(ServiceNotice::NothingToAdd, answer, selected, found);
        askFilters(SelectionFilterRole::AddAndRemove, [&](ZrEdSSGetFilter& filter) {
            filter.ssgetAddFailed(flags, answer.mode, service, ids, places.get());
        });
        return;
    }
    // Nothing was found, so the arrays start empty. Numbers that a filter puts there become the
    // found objects after all.
    Numbered removed(selected);
    ZrEdSelectionSetService service(ServiceNotice::NothingToRemove, answer, selected, found);
    askFilters(SelectionFilterRole::AddAndRemove, [&](ZrEdSSGetFilter& filter) {
        filter.ssgetRemoveFailed(flags, answer.mode, service, removed.ids, places.get(), removed.objects,
                                 removed.parts);
    });
    found = removed.named();
}

void SelectionFilters::beforeKeyword(const ZrString& keyword) const
{
    askFilters(SelectionFilterRole::End,
               [&](ZrEdSSGetFilter& filter) { filter.beginSSGetCustomKeywordCallback(keyword.c_str()); });
}

void SelectionFilters::afterKeyword(const ZrString& keyword) const
{
    askFilters(SelectionFilterRole::End,
               [&](ZrEdSSGetFilter& filter) { filter.endSSGetCustomKeywordCallback(keyword.c_str()); });
}

// When the prompt ends

void SelectionFilters::atEnd(Zorv::PromptStatus status, SSet& selected, const SelectionAnswer& answer) const
{
    // The same set serves as the selected and the found one, as there is only the final selection
    // left to change.
    ZrEdSelectionSetService service(ServiceNotice::End, answer, selected, selected);
    if (m_flags & SelectionFilterFlag::Duplicates)
        service.allowDuplicates();
    askFilters(SelectionFilterRole::End, [&](ZrEdSSGetFilter& filter) {
        filter.endSSGet(status, m_flags, service, selected.ids());
        service.apply();
    });
}

void SelectionFilters::afterPick(Zorv::PromptStatus status, SSet& found, const ZrGePoint3d& point) const
{
    // A single pick has no answer of a prompt to describe, so a default one takes its place.
    const SelectionAnswer answer;
    ZrEdSelectionSetService service(ServiceNotice::End, answer, found, found);
    askFilters(SelectionFilterRole::End, [&](ZrEdSSGetFilter& filter) {
        // Looked up again for each filter, since applying the changes of the one before may have
        // altered the set.
        const int place = found.get_nth(0);
        filter.endEntsel(status, found.at(place).entity, point, service);
        service.apply();
    });
}

void SelectionFilters::afterNestedPick(Zorv::PromptStatus status, SSet& found, const ZrGePoint3d& point) const
{
    const SelectionAnswer answer;
    ZrEdSelectionSetService service(ServiceNotice::End, answer, found, found);
    askFilters(SelectionFilterRole::End, [&](ZrEdSSGetFilter& filter) {
        const ent_id entry = found.at(found.get_nth(0));
        const ZrEdSelectedObject object(entry);
        resbuf* containers = nullptr;
        const ZrDbObjectIdArray& ids = object.optionalDetails().containers();
        // Each item is put in front of the list, so walking backwards keeps the order: of A, B, C
        // first C is set, then B before it, then A, and the filter reads A, B, C.
        for (int i = ids.length() - 1; i >= 0; --i) {
            resbuf* const item = zrutNewRb(RTENAME);
            zrdbGetZdsName(item->value.nameValue, ids[i]);
            item->next = std::exchange(containers, item);
        }
        filter.endNEntsel(status, entry.leaf, point, object.optionalDetails().transform(), containers,
                          service);
        // The list is made for one call and released after it, so a filter can't keep the pointer.
        if (containers)
            zrutRelRb(containers);
        service.apply();
    });
}

// How the user answered

int ssGetModeFromSelType(int how)
{
    static constexpr int several = 15;
    static constexpr struct {
        LNSEL_TYP how;
        int mode;
    } modes[] = {{LNSEL_BOX, 3},      {LNSEL_WINDOW, 1},    {LNSEL_LAST, 4},       {LNSEL_CROSSING, 2},
                 {LNSEL_ENTITY, 5},   {LNSEL_ALL, 6},       {LNSEL_FENCE, 7},      {LNSEL_CPOLYGON, 8},
                 {LNSEL_WPOLYGON, 9}, {LNSEL_PICK, 3},      {LNSEL_PICK_OTHER, 3}, {LNSEL_ALL_X, 12},
                 {LNSEL_GROUP, 13},   {LNSEL_PICK_ALL, 11}, {LNSEL_PREVIOUS, 14},  {LNSEL_QUICKFENCE, 7}};
    const auto* const row = std::ranges::find(modes, how, [](const auto& each) { return int(each.how); });
    // Ways that the table lacks give 15 if they are above zero and 0 otherwise. Several ways may
    // share a mode: LNSEL_QUICKFENCE gives 7 just as LNSEL_FENCE does.
    return row != std::end(modes) ? row->mode : how > 0 ? several : 0;
}

SelectionAnswer describeAnswer(int how, const ZrQueryEntity& query, std::vector<ZrGePoint3d> points)
{
    using namespace SelectionSubMode;
    SelectionAnswer answer;
    answer.mode = ssGetModeFromSelType(how);
    // Polygons are left out even if there is a selector, and their subMode stays as it was set by
    // default.
    if (const SelectorPtr pick = query.GetSelector(); pick && how != LNSEL_CPOLYGON && how != LNSEL_WPOLYGON)
        answer.subMode = pick->type() == Selector::PickPoint  ? Click
                         : pick->type() == Selector::Window   ? Window
                         : pick->type() == Selector::Crossing ? Crossing
                                                              : 0;
    answer.points = std::move(points);
    answer.viewports = query.GetTransVpIds();
    answer.firstPlaces = query.GetTransStartInds();
    // These bits belong to this answer alone; SelectionFilters joins them with its own flags at
    // each notice.
    answer.flags = (how == LNSEL_PREVIOUS ? SelectionFilterFlag::Previous : 0) |
                   (how == LNSEL_PICKED_FIRST ? SelectionFilterFlag::PickedFirst : 0) |
                   (query.GetSelectionSet().has_subents() ? SelectionFilterFlag::Parts : 0);
    return answer;
}

void filterBeforehand(const SSet& selected, SSet& answer)
{
    const SelectionFilters filters(0);
    if (answer.is_empty() || !filters.areAny())
        return;
    // The filters work on a copy, so whatever they do to the selected objects ends here. Only
    // changes to the answer reach the caller.
    SSet before = selected;
    filters.beforeAdding(before, answer, {});
}
