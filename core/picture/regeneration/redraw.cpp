/*
 * Empties viewports and shows them again, unless somebody holds redraws. Requests for one viewport
 * or for all of them end in redrawNow, which either notes the wish in the hold state of the
 * document or clears first and updates the display afterwards. Holds are counted, so they may lie
 * within each other, and the wish stays noted until the next outermost hold begins.
 */
#include "regeneration/redraw.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "display/ZrDisplay.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/kept_viewports.h"
#include "viewports/ZrViewport.h"

namespace
{
using Viewports = std::vector<ZrViewport*>;

struct HoldState {
    int holders = 0;
    bool isRedrawWanted = false;
};

HoldState& holdState()
{
    // Stands in while there is no document, so callers get a state they can write to in any case.
    static HoldState noDocument;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<HoldState>() : noDocument;
}

bool holdsAll(const Viewports& some, const Viewports& all)
{
    return std::ranges::all_of(all,
                               [&](ZrViewport* each) { return std::ranges::find(some, each) != some.end(); });
}

void removeObjects(ZrDisplay& display, const Viewports& viewports, const Viewports& all)
{
    // Removal by mode knows no viewports: it is right only where the list has all of them and none
    // are kept besides.
    if (holdsAll(viewports, all) && !hasKeptViewports()) {
        display.RemoveGraphics(kMainMode);
        return;
    }
    for (ZrViewport* const each : viewports)
        display.removeDrawingGraphics(*each);
}
} // namespace

void clearForRedraw(const Viewports& regenerated, const Viewports& redrawn)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display || (regenerated.empty() && redrawn.empty()))
        return;
    const OverrideCurrentVp current;
    const GenerationListScope drawn;
    const Viewports all = allViewports();
    removeObjects(*display, regenerated, all);
    Viewports cleared = regenerated;
    cleared.insert(cleared.end(), redrawn.begin(), redrawn.end());
    // With viewports A and B, A regenerated and B redrawn, neither list is whole but both together
    // are. A viewport that stands in both lists does no harm to this test.
    if (holdsAll(cleared, all)) {
        display->clearAllWindows();
        return;
    }
    // clearCurWindow takes no viewport, so each one has to be made current first.
    for (ZrViewport* const each : cleared) {
        setCurrentViewport(each);
        display->clearCurWindow();
    }
}

bool redrawNow(const Viewports& regenerated, const Viewports& redrawn)
{
    if (HoldState& state = holdState(); state.holders > 0) {
        state.isRedrawWanted = true;
        return false;
    }
    clearForRedraw(regenerated, redrawn);
    if (ZrDisplay* const display = ZrDisplay::curDisplay())
        display->ForceUpdateDisplay(true);
    return true;
}

void redrawViewport()
{
    if (ZrViewport* const current = GetCurVP())
        redrawNow({}, {current});
}

void redrawAll()
{
    redrawNow({}, allViewports());
}

RedrawHold::RedrawHold()
{
    HoldState& state = holdState();
    // Only the outermost hold forgets an old wish. An inner one would otherwise wipe out what was
    // asked for under the outer one.
    if (state.holders++ == 0)
        state.isRedrawWanted = false;
}

RedrawHold::~RedrawHold()
{
    --holdState().holders;
}

bool RedrawHold::isRedrawWanted() const
{
    return holdState().isRedrawWanted;
}
