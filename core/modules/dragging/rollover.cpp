#include "modules/dragging/rollover.h"

#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "hovering/OverlapSelectionMgr.h"
#include "hovering/private/RolloverBadges.h"
#include "hovering/private/RolloverFilters.h"
#include "hovering/private/RolloverTip.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "notices/ZrEditorImp.h"
#include "settings/preferences.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApViewImp.h"

bool zredRolloverGetExplicitSubentSelection()
{
    const ZrRolloverHighlightingEngine* const engine = currentRollover();
    return engine && engine->explicitSubentSelection();
}

void zredRolloverSetExplicitSubentSelection(bool on)
{
    if (ZrRolloverHighlightingEngine* const engine = currentRollover())
        engine->setExplicitSubentSelection(on);
}

bool zredIsHighlightedForRollover(const ZrDbFullSubentPath& path)
{
    const ZrRolloverHighlightingEngine* const engine = currentRollover();
    return engine && engine->isHighlightedForRollover(path);
}

bool zredIsRollovering()
{
    const ZrRolloverHighlightingEngine* const engine = currentRollover();
    return engine && engine->isRollovering();
}

void zredSetIsRollovering(int on)
{
    if (ZrRolloverHighlightingEngine* const engine = currentRollover())
        engine->setIsRollovering(on);
}

void zredEnableRollover(bool on)
{
    if (ZrRolloverHighlightingEngine* const engine = currentRollover())
        engine->setEnabledByApplication(on);
}
