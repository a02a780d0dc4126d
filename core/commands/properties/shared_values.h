// What selected objects have in common.
#pragma once

#include <optional>

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "selected/SSet.h"

// `read` answers an optional value of an entity. Nothing: they differ, or one has none.
template <class Read>
auto sharedBy(const SSet& objects, const Read& read) -> decltype(read(std::declval<const ZrDbEntity&>()))
{
    decltype(read(std::declval<const ZrDbEntity&>())) common;
    for (const ent_id& each : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
        if (!entity)
            continue;
        const auto own = read(*entity);
        if (!own || (common && *common != *own))
            return {};
        common = own;
    }
    return common;
}
