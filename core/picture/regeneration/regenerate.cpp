// Requests to make the picture anew: now, later, or not at all.
#include "regeneration/regenerate.h"

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "database/base/changes.h"
#include "database/classic_print.h"
#include "database/external_references.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHeader.h"
#include "display/display_queue.h"
#include "display/ZrDisplay.h"
#include "display/ZrRgDisplay.h"
#include "documents/CContextSwitch.h"
#include "documents/field_updates.h"
#include "documents/ZrApDocManager.h"
#include "regeneration/drawn_with.h"
#include "regeneration/hidden_lines.h"
#include "regeneration/layer_colours.h"
#include "regeneration/message_names.h"
#include "regeneration/new_views.h"
#include "regeneration/plot_queries.h"
#include "regeneration/regeneration_lock.h"
#include "regeneration/regeneration_state.h"
#include "regeneration/sized_by_view.h"
#include "settings/small_services.h"
#include "spaceviews/FaceLook.h"
#include "spaceviews/SpaceModel.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/annotation_scale.h"
#include "viewports/generation_list.h"
#include "viewports/kept_viewports.h"
#include "viewports/layout_viewports.h"
#include "viewports/regen_marks.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

// Each document has a state of its own. Without a document all callers share one that belongs to
// none.
DrsubsState& regenerationState()
{
    static DrsubsState noDocument;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<DrsubsState>() : noDocument;
}

bool symbolCachingIsActive()
{
    return regenerationState().isRunning;
}

namespace
{
using Viewports = GenerationListScope::Viewports;

// Viewports get sheets that fit what they show now.
void draw(Viewports viewports, int scaling = ScalingFlag::Sheet)
{
    if (!GetDocGlobals())
        return;
    // Kept viewports are given up only when all are drawn for the screen and the space stays. A
    // plot, a change of space or a regeneration of fewer viewports leaves them alone.
    if (viewports == Viewports::All && !drawsForPlotter && !spaceIsChanging())
        forgetKeptViewports();
    const DisableDocumentActivation inFront;
    const OverrideCurrentVp current;
    const GenerationListScope drawn(viewports);
    // The scope above sets the list that this loop and fullregen both work on. New sheets have to
    // be there before anything is drawn on them.
    for (ZrViewport* const each : generationList())
        each->RecalculateScaling(scaling);
    fullregen();
}
} // namespace

// Unlike draw(), this leaves the scaling alone, so the current viewport keeps the sheet it has.
static void drawView()
{
    const DisableDocumentActivation inFront;
    const GenerationListScope drawn(Viewports::Current);
    fullregen();
}

// Viewports that have come into a layout, or have gone, are noticed first.
static void drawAll()
{
    updateFields(curDwg, FieldContext::Regenerate);
    // With tilemode on there is no layout whose viewports could have come or gone.
    if (activeHeader() && !activeHeader()->tilemode())
        placeViewports();
    draw(Viewports::All);
}

// There are three ways. Without a transparent command all is drawn at once. With one, and while
// muttering() holds, the regeneration is queued and the user is told. Otherwise it is only noted
// as needed: nothing is queued, so doQueuedRegen won't start on its account.
static void drawAllSoon()
{
    if (!transparentRegen()) {
        noteRegenIsNeeded();
        drawAll();
    } else if (muttering())
        queueRegenAndRgPend();
    else
        noteRegenIsNeeded();
}

void regenerate(What what)
{
    noteOtherChange();
    switch (what) {
    case What::View: return drawView();
    case What::Viewport: updateFields(curDwg, FieldContext::Regenerate); return draw(Viewports::Current);
    case What::FarAway: {
        // Lives until draw() has returned, so the whole regeneration runs under it.
        const OnlyViewChanges model;
        return draw(Viewports::Current, ScalingFlag::Sheet | ScalingFlag::Everything);
    }
    case What::All: return drawAll();
    case What::AllAsTheyAre: return draw(Viewports::All);
    case What::AllSoon: return drawAllSoon();
    }
}

// What waits

void noteRegenIsNeeded()
{
    regenerationState().pending = DrsubsState::Model | DrsubsState::Paper;
}

void noteRegenIsDone()
{
    regenerationState().pending = 0;
}

// In model space a sheet that waits has to be asked for again.
bool isRegenNeeded()
{
    const ZrDbHeader* const header = activeHeader();
    if (!header || !GetDocGlobals())
        return false;
    DrsubsState& state = regenerationState();
    // Asking changes the state: 3, both spaces, becomes 1 and the answer is true, while 2, the
    // sheet alone, becomes 0 and the answer is false. The bit of the sheet doesn't come back by
    // itself in a layout.
    if (header->tilemode())
        state.pending &= DrsubsState::Model;
    return state.pending;
}

void queueRegenAndRgPend()
{
    // doQueuedRegen wants both marks, the queued one and a space that waits, so both are set here.
    noteRegenIsNeeded();
    zrutPrintf(L"\n%s", rcCoreMsg(Message::RegenerationPutOff));
    regenerationState().isQueued = true;
}

bool doQueuedRegen()
{
    DrsubsState& state = regenerationState();
    // With REGENMODE 0 the queued mark stays, and the regeneration runs at a later call once the
    // variable allows it. isRegenNeeded comes last because it may drop a bit.
    if (!state.isQueued || !getSysVarInt(L"REGENMODE") || !isRegenNeeded())
        return false;
    // Taken back before the lock is tried: if that is refused, later calls don't try again and
    // again. The spaces still count as waiting, so isRegenNeeded can go on saying so.
    state.isQueued = false;
    const RegenerationLock lock(L"REGENAUTO");
    if (lock.isRefused())
        return false;
    regenerate(What::All);
    return true;
}

static void drawAgain(const std::vector<ZrViewport*>& viewports)
{
    const OverrideCurrentVp current;
    // The others keep their sheets, which saves them a new scaling.
    for (ZrViewport* const each : viewports)
        if (each->regenMarks().faces || lookOf(*each).hidesLines) // faces end where the window does
            each->RecalculateScaling();
    const GenerationListScope drawn(viewports);
    const OnlyViewChanges model; // objects that have changed took theirs along
    fullregen();
}

// Goes through the visible viewports once and compares what each was drawn with to what holds now.
// Those that would look otherwise are drawn anew together; for the others a new size of what
// depends on the view may be enough.
bool doDelayedRegens()
{
    updateLayerColors(); // faces have them
    std::vector<ZrViewport*> waiting;
    // Both are gathered with |=, which unlike || evaluates its right side in any case. So
    // resizeWithView still runs for a viewport after an earlier one has been resized.
    bool areAnyResized = false, areAnnotationsOld = false;
    for (ZrViewport* each = firstviswind(); each; each = each->nextVis()) {
        const DrawnWith now = drawnWithNow(*each);
        const bool areObjectsOld = wouldLookOtherwise(each->regenMarks().drawnWith, now);
        areAnnotationsOld |= each->regenMarks().drawnWith.annotations != now.annotations;
        if (areObjectsOld) {
            // Made for the old look, so they must not be taken for current ones.
            each->regenMarks().lines = {};
            each->regenMarks().model = nullptr;
        }
        // The exchange has to stand first: behind another condition that is true it would be
        // skipped, the mark would stay set, and the viewport would be drawn once more at the next
        // call.
        if (std::exchange(each->regenMarks().needsRefresh, false) || areObjectsOld ||
            styleHasChanged(*each) || isDrawnForOtherView(*each))
            waiting.push_back(each);
        else
            areAnyResized |= resizeWithView(*each);
    }
    if (!waiting.empty())
        drawAgain(waiting);
    // Done once after the loop, however many viewports have old annotations.
    if (areAnnotationsOld) {
        const zr::FollowersRest asTheyAre; // U has brought them back, or another view shows them
        redrawAnnotations();
    }
    if (areAnyResized || areAnnotationsOld)
        generateQueuedGraphics(true);
    return !waiting.empty();
}

Notice<> userWillLook;

// Listeners hear of it before anything is drawn. The queued regeneration goes first, then the
// viewports that are still out of date. Only the queued one counts for the result: if delayed ones
// alone were drawn, it is false.
bool doRegenIfNeeded()
{
    userWillLook.tell();
    const bool regenerated = doQueuedRegen();
    doDelayedRegens();
    // The display stays null, and is left alone, unless changed faces wait.
    if (ZrDisplay* const display = changedFacesWait() ? ZrDisplay::curDisplay() : nullptr)
        display->UpdateDisplay();
    return regenerated;
}

bool transparentRegen()
{
    constexpr short transparent = 2;
    const ZrDocGlobals* const globals = GetDocGlobals();
    // Only this bit is asked: 3 counts as transparent, 1 does not.
    return globals && globals->commandInProgress() & transparent;
}

bool noTransparentRegen()
{
    if (!transparentRegen())
        return true;
    aprint(L"\n");
    say(Message::NoRegenerationNow);
    errbeep();
    return false;
}

// Of the view, which U takes back with it.
[[maybe_unused]] static const bool followsView =
    whenVariableIsSet(L"LENSLENGTH", [](const SysvarValue&) { regenerate(What::AllSoon); }) &&
    whenVariableIsSet(L"PERSPECTIVE", [](const SysvarValue&) { regenerate(What::AllSoon); });
// Nobody reads the value: initialising it registers the callback. curDwg is read within the inner
// function, so it is looked up anew for each document.
[[maybe_unused]] static const bool followsFading =
    whenVariableChanges(L"XDWGFADECTL", [] { inEachDocument([] { zrdbRegenXrefs(curDwg); }); });
