/*
 * Passes the whole selection, as it is after an addition or a removal, on to a callback. The id of
 * the shown hatch is held by reference, so that a change of it is seen here; it has to outlive the
 * watcher.
 */
#include "hatch/SelectionWatcher.h"

#include <utility>

#include "selection/ZrEdSelectionSetService.h"

SelectionWatcher::SelectionWatcher(ZrApDocument* document, const ZrDbObjectId& shown, Take take)
    : m_shown(shown), m_take(std::move(take))
{
    addSSgetFilterInputContextReactor(document, this, SelectionFilterRole::AddAndRemove);
}

void SelectionWatcher::ssgetAddFilter(int, ZrEdSelectionSetService& service, const Ids& selected,
                                      const Ids& found)
{
    ZrDbObjectIdArray objects = selected;
    // The shown hatch is left out of the list and counted as ignored.
    for (int i = 0; i < found.length(); ++i)
        if (found[i] == m_shown)
            ++service.uncounted.ignored;
        else
            objects.append(found[i]);
    m_take(objects);
}

void SelectionWatcher::ssgetRemoveFilter(int, ZrEdSelectionSetService&, const Ids& selected,
                                         const Ids& removed, Indexes&, ZrArray<Indexes>&)
{
    ZrDbObjectIdArray objects;
    for (const ZrDbObjectId each : selected)
        if (!removed.contains(each))
            objects.append(each);
    m_take(objects);
}
