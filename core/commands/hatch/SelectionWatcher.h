// Hears at each answer, and while a window is drawn, what is selected by then. A hatch that is shown for it
// is no part of that.
#pragma once

#include <functional>

#include "requests/selection_filters.h"

class ZrApDocument;

class SelectionWatcher : public ZrEdSSGetFilter
{
public:
    using Take = std::function<void(const ZrDbObjectIdArray& objects)>;
    SelectionWatcher(ZrApDocument* document, const ZrDbObjectId& shown, Take take);

    void ssgetAddFilter(int, ZrEdSelectionSetService& service, const Ids& selected,
                        const Ids& found) override;
    void ssgetRemoveFilter(int, ZrEdSelectionSetService&, const Ids& selected, const Ids& removed, Indexes&,
                           ZrArray<Indexes>&) override;

private:
    const ZrDbObjectId& m_shown;
    const Take m_take;
};
