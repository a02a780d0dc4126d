#include "database/host/editor_calls.h"

ZrDbEditorHooks& zrdbEditorHooks()
{
    static ZrDbEditorHooks hooks;
    return hooks;
}
