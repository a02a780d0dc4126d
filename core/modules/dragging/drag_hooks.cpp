/*
 * Passes requests of modules on to the dragger and to the register of its key handlers. Nothing is
 * stored here: snapping and the question about handlers concern the dragger and register that
 * exist at the moment of the call, and have no effect or answer false without them.
 */
#include "modules/dragging/drag_hooks.h"

#include "application/ZrApAppImp.h"
#include "base/old_globals.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHostApplicationServices.h"
#include "display/display_queue.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/drag_keys.h"
#include "dragging/dragger.h"
#include "dragging/private/drag_state.h"
#include "dragging/private/ZrEdDraggerImp.h"
#include "dragging/ZrDragger.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/ZrRxClass.h"
#include "scripting/selection_sets.h"
#include "throat/running_commands.h"
#include "variables/system_variables.h"
#include "window/ZrApViewImp.h"

int rdragger(int flags, const ZrDragCallback* sampler, SSet* set, const ZrDragCallbackInt* update,
             const ZrDragCallbackVoid* draw, ZrRxObject* customData, ZrEdDragStyle* style, bool keepGraphics)
{
    // The rubber flag is added to whatever flags come in; all the rest goes through unchanged.
    return dragger(flags | DragFlag::Rubber, sampler, set, update, draw, customData, style, keepGraphics);
}

bool isMoveCopy()
{
    const std::wstring_view command = zredGetCurrentCmdStr();
    // Names are compared whole and by case: \"MOVE\" counts, \"move\" doesn't. The variable is
    // read only for these two commands, and any value but 0 will do.
    return (command == L"MOVE" || command == L"COPY") && getSysVarInt(L"MOCOOPTIMIZE");
}

void zredEnableSnappingDuringDragging(bool on)
{
    // Without a dragger the wish is dropped, not kept for the next one, so this has to be called
    // while one exists.
    if (ZrDragger* const engine = curDragger())
        engine->enableSnapping(on);
}

using Monitor = ZrEdDraggerKeyInputMonitor;

bool zredHasRegDraggerKeyHandler(IZrEdDraggerKeyHandler* handler)
{
    const Monitor* const keys = draggerKeys();
    return keys && keys->hasDraggerKeyHandler(handler);
}

void zredRegDraggerCtrlKeyHandler(IZrEdDraggerKeyHandler::Key key, IZrEdDraggerKeyHandler* handler)
{
    // Takes any key, not just Ctrl, and shares its register with zredRegDraggerKeyHandler: what
    // one registers, the other's counterpart can remove.
    zredRegDraggerKeyHandler(key, handler);
}

IZrEdDraggerKeyHandler* zredUnregDraggerCtrlKeyHandler(IZrEdDraggerKeyHandler::Key key)
{
    // The caller gets the handler that was removed and can register it again later, as
    // ZrEdJigCtrlKeyHandled does.
    return zredUnregDraggerKeyHandler(key);
}
