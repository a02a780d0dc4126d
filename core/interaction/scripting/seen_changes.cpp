/*
 * Brings the drawing up to date in steps, and each function begins by letting the followers
 * follow. Only then is it asked whether changes are at rest, and while they aren't, nothing is
 * drawn or regenerated.
 */
#include "scripting/seen_changes.h"

#include "display/display_queue.h"
#include "documents/DocumentActivity.h"
#include "grips/grips.h"
#include "notices/following.h"
#include "regeneration/regenerate.h"

void zr::settleChanges()
{
    letFollowersFollow();
}

void zr::drawChanges()
{
    settleChanges();
    if (areChangesAtRest())
        generateQueuedGraphics(true);
}

void zr::showChanges()
{
    settleChanges();
    if (!areChangesAtRest())
        return;
    doRegenIfNeeded();
    if (!activity().commandDepth) // those of modules begin with what was picked before
        showWhatProgramPicked();
}
