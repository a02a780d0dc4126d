/*
 * Lets modules ask about and steer the highlighting of objects under the pointer. The functions
 * look up the current highlight or engine on each call; without one, questions are answered with
 * false and settings are dropped. Blockers are different: they are objects of their own, which the
 * caller holds through a number and must give back.
 */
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
#include "selected/pointer_highlight.h"
#include "settings/preferences.h"
#include "throat/CCmdThroat.h"
#include "throat/command_state.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"
#include "window/ZrApViewImp.h"

bool zredRolloverGetExplicitSubentSelection()
{
    const PointerHighlight* const highlight = pointerHighlight();
    return highlight && highlight->picksParts;
}

void zredRolloverSetExplicitSubentSelection(bool on)
{
    // The flag lives in the highlight itself, so a value set while there is none is not found
    // later.
    if (PointerHighlight* const highlight = pointerHighlight())
        highlight->picksParts = on;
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
    // Nothing is kept for an engine that comes later; the call has to be repeated then.
    if (ZrRolloverHighlightingEngine* const engine = currentRollover())
        engine->setEnabledByApplication(on);
}

unsigned long zrediGetRolloverBlocker()
{
    // The number is the address of the new object, which relies on unsigned long being as wide as
    // a pointer. The caller owns it, and each call makes another blocker that needs its own
    // release.
    return reinterpret_cast<unsigned long>(new ZrRolloverBlocker);
}

void zrediReleaseRolloverBlocker(unsigned long handle)
{
    // 0 does nothing, as deleting null has no effect. Any other number must come from
    // zrediGetRolloverBlocker and be released only once.
    delete reinterpret_cast<ZrRolloverBlocker*>(handle);
}

bool zrediOverrideSelectionPreview(short mode, short* previous)
{
    return ZrApViewImp::overrideSelectionPreview(mode, previous);
}

bool rolloverUsingGlowEffect()
{
    // Only 1 means glow; 0 and all other values answer false.
    return getSysVarInt(L"PRESELECTIONEFFECT") == 1;
}
