/*
 * Brings the drawing up to date in stages: what follows the changes is settled first, and only
 * then are graphics generated or shown. While a command runs or objects are dragged, nothing is
 * done.
 */
#include "listprograms/private/seen_changes.h"

#include "display/display_queue.h"
#include "documents/DocumentActivity.h"
#include "grips/grips.h"
#include "notices/following.h"
#include "regeneration/regenerate.h"

static bool isAnybodyAtWork() // on objects that are still on their way
{
    return activity().commandDepth || isDragged();
}

void zr::lisp::settleChanges()
{
    if (!isAnybodyAtWork())
        letFollowersFollow();
}

void zr::lisp::drawChanges()
{
    settleChanges();
    if (!isAnybodyAtWork())
        generateQueuedGraphics(true);
}

void zr::lisp::showChanges()
{
    settleChanges();
    if (isAnybodyAtWork())
        return;
    doRegenIfNeeded();
    showWhatProgramPicked();
}
