#include "modules/graphics/highlight.h"
#include "regeneration/highlight.h"

#include "base/ZrScopeGuard.h"
#include "database/ZrDbEntity.h"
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
    do
        if (ZrDbEntity* const entity = currentScandr().currentEntity())
            regenContext().drawFull(entity);
    while (multiple && !currentScandr().isAtSequenceEnd() && nxtdr() == 0);
}

bool zrgiPushState()
{
    return regenContext().pushStateMachine();
}
bool zrgiPopState()
{
    return regenContext().popStateMachine();
}
