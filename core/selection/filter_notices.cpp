#include "selection/private/filter_notices.h"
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
    m_removed.push_back(place);
    return Zorv::eOk;
}

ErrorStatus ZrEdSelectionSetService::highlight(int index, const ZrDbFullSubentPath& path)
{
    const int place = placeOf(index);
    if (place < 0)
        return Zorv::eBadArgument;
    m_set.addCustomHighlight(place, path);
    return Zorv::eOk;
}

ErrorStatus ZrEdSelectionSetService::add(ZrDbObjectId entity)
{
    if (entity.isErased())
        return Zorv::eBadArgument;
    if (m_set.find(entity) >= 0)
        return Zorv::eKeyExists;
    m_added.push_back(entity);
    return Zorv::eOk;
}

void ZrEdSelectionSetService::apply()
{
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
    for (ZrEdSSGetFilter* filter : std::vector<ZrEdSSGetFilter*>(manager->selectionFilters(role)))
        if (std::ranges::count(manager->selectionFilters(role), filter))
            ask(*filter);
}

} // namespace

void SelectionFilters::beforeAdding(const SSet& selected, SSet& found) const
{
    askFilters(SelectionFilterRole::AddAndRemove, [&](ZrEdSSGetFilter& filter) {
        ZrEdSelectionSetService service(found);
        filter.ssgetAddFilter(m_flags, service, selected.ids(), found.ids());
        service.apply();
    });
}

// The filter's list says which of the found objects go.
void SelectionFilters::beforeRemoving(const SSet& selected, SSet& found) const
{
    askFilters(SelectionFilterRole::AddAndRemove, [&](ZrEdSSGetFilter& filter) {
        ZrEdSelectionSetService service(found);
        const ZrDbObjectIdArray ids = found.ids();
        ZrArray<int> removed;
        ZrArray<ZrArray<int>> parts;
        for (int i = 0; i < ids.length(); ++i)
            removed.append(i);
        filter.ssgetRemoveFilter(m_flags, service, selected.ids(), ids, removed, parts);
        for (int i = 0; i < ids.length(); ++i)
            if (!removed.contains(i))
                service.remove(i);
        service.apply();
    });
}

void SelectionFilters::atEnd(Zorv::PromptStatus status, SSet& selected) const
{
    askFilters(SelectionFilterRole::End, [&](ZrEdSSGetFilter& filter) {
        ZrEdSelectionSetService service(selected);
        filter.endSSGet(status, m_flags, service, selected.ids());
        service.apply();
    });
}
