/*
 * Brings a changed view of the current viewport to the screen, by a mere update of the display if
 * what was drawn still serves, else by a regeneration. On the sheet the other viewports follow.
 */
#include "regeneration/new_views.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "display/ZrDisplay.h"
#include "input/prompts.h"
#include "regeneration/message_names.h"
#include "regeneration/regenerate.h"
#include "viewports/generation_list.h"
#include "viewports/layout_viewports.h"
#include "viewports/regen_marks.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

bool rdrwble(const pview& before)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport || !viewport->ViewOK())
        return false;
    // A 3D view serves in any case. Otherwise the last drawing must be complete and the two views
    // must look alike.
    return viewport->is3dZrGsView() ||
           (!viewport->regenMarks().isIncomplete && isSeenAlike(viewport->settings().view, before));
}

bool estnewview(const pview* before, bool checksTransparency)
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport || !before)
        return false;
    const bool serves = rdrwble(*before);
    // This comes before any drawing, so a refusal leaves the picture as it was.
    if (!serves && checksTransparency && !noTransparentRegen())
        return false;
    if (!serves)
        csregen();
    else if (ZrDisplay* const display = viewport->display())
        display->winPort(true);
    if (viewport->isPaperspace()) { // its viewports move with the sheet
        vportsynch();
        // During a transparent regeneration the marked viewports keep waiting, and a message tells
        // of them.
        if (!transparentRegen())
            doDelayedRegens();
        else if (muttering() && std::ranges::any_of(allViewports(), [](ZrViewport* each) {
                     return each->regenMarks().needsRefresh;
                 }))
            zrutPrintf(L"\n%s\n", rcCoreMsg(Message::ViewportsPutOff));
    }
    return true;
}
