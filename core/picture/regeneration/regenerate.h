// Makes the picture of the drawing anew.
#pragma once

#include "base/forward.h"
#include "base/Notice.h"

class LikeLines;

// One object. Undraw it before it is drawn anew, or everything stands there twice.
void undrawEntity(ZrDbStub* entity); // in all viewports
// In those viewports alone. False: the user interrupts.
bool redrawEntities(const std::vector<ZrDbStub*>& entities, const std::vector<ZrViewport*>& viewports);
bool regenEntity(ZrDbStub* entity, LikeLines* drawnBefore = nullptr); // false: the user interrupts
bool regenEntity(ZrDbStub* entity, ZrGiContextImp& elsewhere);        // the same, and the screen stays

enum class What {
    View,         // of the current viewport, as it stands on its sheet
    Viewport,     // the current one, on a new sheet: REGEN
    FarAway,      // the same, also what lies far away
    All,          // REGENALL
    AllAsTheyAre, // the same, without a look for viewports that the layout has got or lost
    AllSoon,      // the same as All: now, or after the transparent command that runs
};
void regenerate(What what);

// What waits: REGENMODE 0 lets users put it off.
void noteRegenIsNeeded(); // something has changed that only a regeneration shows
void noteRegenIsDone();
bool isRegenNeeded();         // in the space that is seen
void queueRegenAndRgPend();   // after the command in any case; the user is told
bool doQueuedRegen();         // of which the command loop asks here; false: none ran
bool doDelayedRegens();       // of viewports that were not in view; false: none waited
bool doRegenIfNeeded();       // all of this, before the user looks; true: a queued one ran
extern Notice<> userWillLook; // told there, for others who show something
bool transparentRegen();      // a transparent command runs
bool noTransparentRegen();    // false, with a message: for the same reason nothing can be drawn anew
