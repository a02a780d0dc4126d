// With Ctrl a solid that knows its pieces gives one of them; the next click takes a face or an edge of that.
#pragma once

#include "requests/selection_filters.h"
#include "selected/SSet.h"

class ZrDbEntity;

// Whether the part may come to those that are selected of its entity.
bool isNextPart(const ZrDbEntity& entity, const std::vector<subent_id>& selected, const ZrDbSubentId& part);

// The piece goes when a part of it comes, and comes back when the last of these goes.
class DrillDown : public ZrEdSSGetSubSelectFilter
{
public:
    void subSelectClassList(RxClasses& classes) override;
    void ssgetAddFilter(int, ZrEdSubSelectFilterService& service, const ZrDbObjectId& id,
                        const Paths& selected, const Paths& added) override;
    void ssgetRemoveFilter(int, ZrEdSubSelectFilterService& service, const ZrDbObjectId& id,
                           const Paths& selected, const Paths& removed) override;
};
