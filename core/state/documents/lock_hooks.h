// What the locks of documents ask of commands, which stand above and fill it in.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

struct LockHooks {
    ZrString (*runningCommand)(const ZrApDocImpDocument& document); // its name
    bool (*mayAskUser)(const ZrApDocImpDocument& document);
    bool (*triesAgain)(const wchar_t* fileName); // the user, when somebody else has locked it
    void (*willUnlock)(const ZrApDocImpDocument& document);
};
extern LockHooks lockHooks;
