/*
 * Keeps the current drawing in step with the host's working database and answers questions about
 * it. A viewport set for the running thread goes before that of the document.
 */
#include "application/current_drawing.h"

#include "application/shown_space.h"
#include "application/thread_viewport.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbSpace.h"
#include "documents/ZrApDocImpDocument.h"

ZrMemLocker::Ptr<ZrDbDatabase*> curDwg;

ZrDbDatabase* zrdbSetCurDwg(ZrDbDatabase* database)
{
    ZrDbDatabase* before = curDwg;
    zrdbHostApplicationServices()->setWorkingDatabase(database);
    // Both places are set together; code that reads one must find the same drawing in the other.
    curDwg = database;
    return before;
}

ZrDbHeader* activeHeader()
{
    return curDwg ? &curDwg->imp()->header() : nullptr;
}

Zorv::ErrorStatus zrdbSetCurDwgGraphicalSpaces(bool graphical)
{
    ZrDbGlobals* globals = zrdbHostApplicationServices()->workingGlobals();
    if (!globals)
        globals = getDefaultGlobals();
    for (const ZrDbObjectId space : {globals->modelSpaceId(), globals->paperSpaceId()}) {
        // The model space is done first, and keeps its new setting if the paper space then ends in
        // eNullId.
        ZrDbSpace* entities = zrdbSpaceOf(space);
        if (!entities)
            return Zorv::eNullId;
        entities->setIsGraphical(true, graphical);
    }
    return Zorv::eOk;
}

constinit thread_local ZrViewport* viewportOfThread = nullptr;

ZrViewport* GetCurVP()
{
    if (viewportOfThread)
        return viewportOfThread;
    const ZrDocGlobals* globals = GetDocGlobals();
    return globals ? globals->currentViewport() : nullptr;
}

bool workingInPaperSpace()
{
    // Without the null check two null pointers would compare equal and count as paper space.
    return !isTileModeOn() && windlist && windlist == swinddata;
}
