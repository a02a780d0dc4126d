/*
 * Passes highlighting, regeneration and the saving of drawing state on to the functions and the
 * context that do the work, and keeps nothing itself. Single objects and paths go to different
 * functions, and paths are marked in the selected style.
 */
#include "modules/graphics/highlight.h"
#include "regeneration/highlight.h"

#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "display/display_queue.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "drawcontext/private/context_state.h"
#include "drawcontext/ZrApPlotReactorInfoImp.h"
#include "drawcontext/ZrGiContextImp.h"
#include "regeneration/ZrScandr.h"
#include "spaceviews/ShadedCopies.h"
#include "viewports/ZrViewport.h"

void menthilit(ZrDbStub* entity)
{
    enthilit(entity);
}

void entpathhilit(int count, ZrDbStub* const* path)
{
    menthilit_sub(count, path, 0, nullptr, kHighlightSelected);
}
void entpathdehilit(int count, ZrDbStub* const* path)
{
    mentdehilit_sub(count, path, 0, nullptr);
}

void zrgiRegenerate(bool multiple, ZrDbGlobals*)
{
    // The current entity is drawn before the scanner moves, so it is drawn even when `multiple` is
    // false; a nonzero answer of nxtdr ends the run.
    do
        if (ZrDbEntity* const entity = currentScandr().currentEntity())
            regenContext().drawFull(entity);
    while (multiple && !currentScandr().isAtSequenceEnd() && nxtdr() == 0);
}

Zorv::ErrorStatus zrgiRegen(ZrDbObjectId id, bool)
{
    // Opened only to see whether it can be: the pointer ends with this statement, before the
    // graphics are generated.
    if (const ZrDbObjectPointer<ZrDbEntity> entity(id); !entity)
        return entity.openStatus();
    queueGraphicsUpdate(&id, 1);
    generateQueuedGraphics(true);
    return Zorv::eOk;
}

int zrgiRegenerateNewStyle(ZrDbEntity* entity)
{
    zrgiRegenerateEntity(entity);
    return 0;
}

bool zrgiPushState()
{
    return regenContext().pushStateMachine();
}
bool zrgiPopState()
{
    return regenContext().popStateMachine();
}
