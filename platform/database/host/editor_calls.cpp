#include "database/host/editor_calls.h"
#include "database/stub.h"
#include "database/ZrDbImpDatabase.h"

ZrDbEditorHooks& zrdbEditorHooks()
{
    static ZrDbEditorHooks hooks;
    return hooks;
}

void zr::tellDisplay(ZrDbStub* stub)
{
    stub->database()->entityChanged();
    while (stub->owner && stub->owner->flags & ZrDbStubFlag::Entity)
        stub = stub->owner; // a vertex shows as part of its polyline
    const ZrDbEditorHooks& hooks = zrdbEditorHooks();
    if (const auto tell =
            stub->flags & ZrDbStubFlag::Entity ? hooks.queueGraphicsUpdate : hooks.symbolChanged)
        tell(stub);
}

void zr::tellErasure(ZrDbStub* stub)
{
    const auto tell = zrdbEditorHooks().queueErasure;
    const bool isPart = stub->owner && stub->owner->flags & ZrDbStubFlag::Entity;
    if (!tell || isPart || !(stub->flags & ZrDbStubFlag::Entity))
        return tellDisplay(stub);
    stub->database()->entityChanged();
    tell(stub);
}
