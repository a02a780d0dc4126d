#include "database/host/editor_calls.h"
#include "database/stub.h"

ZrDbEditorHooks& zrdbEditorHooks()
{
    static ZrDbEditorHooks hooks;
    return hooks;
}

void zr::tellDisplay(ZrDbStub* stub)
{
    const ZrDbEditorHooks& hooks = zrdbEditorHooks();
    if (const auto tell =
            stub->flags & ZrDbStubFlag::Entity ? hooks.queueGraphicsUpdate : hooks.symbolChanged)
        tell(stub);
}
