// Copies to work with while nothing stays open.
#pragma once

#include <memory>

#include "database/open_objects.h"

template <class Kind> std::unique_ptr<Kind> copyOf(ZrDbObjectId id) // null: it is gone, or of another kind
{
    const ZrDbObjectPointer<Kind> open(id);
    return std::unique_ptr<Kind>(open ? Kind::cast(open->clone()) : nullptr);
}
