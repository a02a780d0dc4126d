// What modules hang on classes of objects, so that commands know what to do with these.
#pragma once

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrRxClass.h"

template <class Extension> Extension* extensionOf(ZrDbObjectId id) // null: its class has none
{
    const ZrRxClass* const kind = id.isNull() ? nullptr : id.objectClass();
    return kind ? Extension::cast(kind->queryX(Extension::desc())) : nullptr;
}
