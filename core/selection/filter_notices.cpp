/*
 * Lets the selection filters of the current input point manager change what a selection finds. For
 * each filter a service is set up over the set to be changed; the filter leaves its wishes there
 * by number, and apply carries them out once it has returned, so that the numbers hold while it
 * runs. The next filter is then given the set as the one before left it. Without a manager nothing
 * is asked.
 */
#include "selection/private/filter_notices.h"

#include "database/classic_lists.h"
#include "input/ZrEdImpInputPointManager.h"
#include "selection/ZrEdSelectionSetService.h"

using Zorv::ErrorStatus;

// ZrEdSelectionSetService

int ZrEdSelectionSetService::placeOf(int index) const
{
    return m_set.get_nth(index);
}

ErrorStatus ZrEdSelectionSetService::remove(int index)
{
    const int place = placeOf(index);
    if (place < 0)
        return Zorv::eBadArgument;
    // Kept as a place, not as a number, since numbers shift when objects leave the set.
    m_removed.push_back(place);
    return Zorv::eOk;
}

ErrorStatus ZrEdSelectionSetService::highlight(int index, const ZrDbFullSubentPath& path)
{
    const int place = placeOf(index);
    if (place < 0)
        return Zorv::eBadArgument;
    // Goes into the set at once, whereas removals and additions wait for apply.
    m_set.addCustomHighlight(place, path);
    return Zorv::eOk;
}

ErrorStatus ZrEdSelectionSetService::add(ZrDbObjectId entity)
{
    if (entity.isErased())
        return Zorv::eBadArgument;
    // Looks at the set as it is now: an object whose removal waits for apply still counts as
    // there.
    if (m_set.find(entity) >= 0)
        return Zorv::eKeyExists;
    m_added.push_back(entity);
    return Zorv::eOk;
}

void ZrEdSelectionSetService::apply()
{
    // The lists are emptied as they are read, so a second apply changes nothing.
    for (const int place : std::exchange(m_removed, {}))
        m_set.del_ind(place, true);
    for (const ZrDbObjectId entity : std::exchange(m_added, {}))
        m_set.add(entity);
}

// SelectionFilters

namespace
{

// A filter may leave while it is asked.
template <class Ask> void askFilters(int role, Ask ask)
{
    ZrEdImpInputPointManager* const manager = currentInputPointManager();
    if (!manager)
        return;
    // Runs over a copy, as the manager's own list can change during a call, and looks there again
    // before each filter is asked.
    for (ZrEdSSGetFilter* filter : std::vector<ZrEdSSGetFilter*>(manager->selectionFilters(role)))
        if (std::ranges::count(manager->selectionFilters(role), filter))
            ask(*filter);
}

} // namespace

SelectionFilters::SelectionFilters(int flags)
    : m_flags((flags & SelectionFlag::AllowsDuplicates ? SelectionFilterFlag::Duplicates : 0) |
              (flags & SelectionFlag::Nested ? SelectionFilterFlag::Nested : 0) |
              (flags & SelectionFlag::Single ? SelectionFilterFlag::Single : 0))
{
}

bool SelectionFilters::areAny() const
{
    ZrEdImpInputPointManager* const manager = currentInputPointManager();
    return manager && !manager->selectionFilters(SelectionFilterRole::AddAndRemove).empty();
}

void SelectionFilters::beforeAdding(const SSet& selected, SSet& found, int more) const
{
    askFilters(SelectionFilterRole::AddAndRemove, [&](ZrEdSSGetFilter& filter) {
        ZrEdSelectionSetService service(found);
        filter.ssgetAddFilter(m_flags | more, service, selected.ids(), found.ids());
        service.apply();
    });
}

// The filter's list says which of the found objects go.
void SelectionFilters::beforeRemoving(const SSet& selected, SSet& found, int more) const
{
    askFilters(SelectionFilterRole::AddAndRemove, [&](ZrEdSSGetFilter& filter) {
        ZrEdSelectionSetService service(found);
        const ZrDbObjectIdArray ids = found.ids();
        ZrArray<int> removed;
        ZrArray<ZrArray<int>> parts;
        // Starts with all numbers: 0, 1, 2 for three objects. If the filter strikes out 1, that
        // object leaves found and so is not removed from the selection.
        for (int i = 0; i < ids.length(); ++i)
            removed.append(i);
        filter.ssgetRemoveFilter(m_flags | more, service, selected.ids(), ids, removed, parts);
        for (int i = 0; i < ids.length(); ++i)
            if (!removed.contains(i))
                service.remove(i);
        service.apply();
    });
}

void SelectionFilters::failed(bool adds, LNSEL_TYP how, const std::vector<ZrGePoint3d>& points,
                              const SSet& selected, SSet& found) const
{
    if (!areAny())
        return;
    resbuf* places = nullptr;
    // From the last point to the first, each put in front of the list, so that the filter reads
    // them in the order they were given.
    for (auto point = points.rbegin(); point != points.rend(); ++point) {
        resbuf* const place = zrutNewRb(RT3DPOINT);
        std::copy_n(point->data(), 3, place->value.pointValue);
        place->next = std::exchange(places, place);
    }
    const int mode = ssGetModeFromSelType(how);
    askFilters(SelectionFilterRole::AddAndRemove, [&](ZrEdSSGetFilter& filter) {
        ZrEdSelectionSetService service(found);
        if (adds) {
            filter.ssgetAddFailed(m_flags, mode, service, selected.ids(), places);
        } else {
            ZrArray<int> removed;
            ZrArray<ZrArray<int>> parts;
            filter.ssgetRemoveFailed(m_flags, mode, service, selected.ids(), places, removed, parts);
            // These numbers count in the selection, while the service works on found, so the
            // objects are looked up here and added to found by their ids.
            for (const int index : removed)
                if (const int place = selected.get_nth(index); place >= 0)
                    service.add(selected.at(place).entity);
        }
        service.apply();
    });
    if (places)
        zrutRelRb(places);
}

void SelectionFilters::hearKeyword(const ZrString& keyword) const
{
    // Two rounds: the filters have all heard the beginning before the first one hears the end.
    for (const auto notice :
         {&ZrEdSSGetFilter::beginSSGetCustomKeywordCallback, &ZrEdSSGetFilter::endSSGetCustomKeywordCallback})
        askFilters(SelectionFilterRole::AddAndRemove,
                   [&](ZrEdSSGetFilter& filter) { (filter.*notice)(keyword.c_str()); });
}

void SelectionFilters::atEnd(Zorv::PromptStatus status, SSet& selected) const
{
    askFilters(SelectionFilterRole::End, [&](ZrEdSSGetFilter& filter) {
        ZrEdSelectionSetService service(selected);
        filter.endSSGet(status, m_flags, service, selected.ids());
        service.apply();
    });
}

// LNSEL_WINDOW gives 1 and LNSEL_PICK 3. Without a row in the table, a positive way gives 15 and
// any other number 0.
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
    return row != std::end(modes) ? row->mode : how > 0 ? several : 0;
}
