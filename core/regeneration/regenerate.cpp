// Requests to make the picture anew: now, later, or not at all.
#include "regeneration/regenerate.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/ZrDbHeader.h"
#include "display/ZrDisplay.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "regeneration/message_names.h"
#include "regeneration/regeneration_state.h"
#include "variables/system_variables.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

// Without a document all callers share one static state, so they can set and read marks without a
// check.
DrsubsState& regenerationState()
{
    static DrsubsState noDocument;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<DrsubsState>() : noDocument;
}

bool isTransparentCommandActive()
{
    constexpr short transparent = 2;
    const ZrDocGlobals* const globals = GetDocGlobals();
    // Only the bit with the value 2 counts, whatever else is set: 3 means yes, 1 means no.
    return globals && globals->commandInProgress() & transparent;
}

namespace
{
using Viewports = GenerationListScope::Viewports;

// Viewports get sheets that fit what they show now.
void regenerate(Viewports viewports)
{
    if (!GetDocGlobals())
        return;
    const OverrideCurrentVp current;
    const GenerationListScope drawn(viewports);
    // The scaling has to be set before fullregen draws with it. regen and doDelayedRegens skip
    // this step and draw at the scaling that is there.
    for (ZrViewport* each = genlist; each; each = each->nextgen())
        each->RecalculateScaling();
    fullregen();
}
} // namespace

void regen(bool rebuildIndex)
{
    // Joined to the old value, so a rebuild that was asked for earlier isn't lost when this call
    // passes false.
    regenerationState().rebuildsIndex |= rebuildIndex;
    const GenerationListScope drawn(Viewports::Current);
    fullregen();
}

void csregen()
{
    regenerate(Viewports::Current);
}

void regenall()
{
    regenerate(Viewports::All);
}

// Both flags hold for this one regeneration: they are set before regenall reads the state and
// cleared after it. Both spaces are marked as pending first.
void tregenall(bool rebuildIndex, bool bothSpaces, bool)
{
    DrsubsState& state = regenerationState();
    setrgpend();
    state.rebuildsIndex = rebuildIndex;
    state.bothSpaces = bothSpaces;
    regenall();
    state.rebuildsIndex = state.bothSpaces = false;
}

void redrawvq()
{
    // Nothing is regenerated here; the display shows again what it already holds.
    if (ZrDisplay* const display = ZrDisplay::curDisplay()) {
        display->clearCurWindow();
        display->ForceUpdateDisplay(true);
    }
}

void redrawq()
{
    if (ZrDisplay* const display = ZrDisplay::curDisplay()) {
        display->clearAllWindows();
        display->ForceUpdateDisplay(true);
    }
}

// What waits

void setrgpend()
{
    regenerationState().pending = DrsubsState::Model | DrsubsState::Paper;
}

void clrrgpend()
{
    regenerationState().pending = 0;
}

// In model space a sheet that waits has to be asked for again.
bool qrgpend()
{
    const ZrDbHeader* const header = activeHeader();
    if (!header || !GetDocGlobals())
        return false;
    DrsubsState& state = regenerationState();
    // The question itself changes the state. With tilemode on the mark for Paper is dropped: Model
    // and Paper together leave Model, and Paper alone leaves nothing pending.
    if (header->tilemode())
        state.pending &= DrsubsState::Model;
    return state.pending;
}

// The marks are set before the choice is made, so qrgpend still knows of a regeneration that had
// to be put off.
void cregen()
{
    setrgpend();
    if (!isTransparentCommandActive()) {
        regenall();
        return;
    }
    zrutPrintf(L"\n%s", rcCoreMsg(Message::RegenerationPutOff));
    regenerationState().isQueued = true;
}

void doDelayedRegens()
{
    std::vector<ZrViewport*> waiting;
    // Reads the mark and clears it in one step. A second call finds nothing waiting until a
    // viewport is marked again.
    for (ZrViewport* each = firstviswind(); each; each = each->nextVis())
        if (std::exchange(each->regenMarks().needsRefresh, false))
            waiting.push_back(each);
    if (waiting.empty())
        return;
    const OverrideCurrentVp current;
    const GenerationListScope drawn(waiting);
    fullregen();
}

// Gives 0 after a regeneration, 2 without a document or with RTREGENAUTO at 0, and 142 while a
// transparent command is active.
int doAutoRegen()
{
    constexpr int notAllowed = 2, busy = 142;
    if (!GetDocGlobals() || !getSysVarInt(L"RTREGENAUTO", 1))
        return notAllowed;
    if (isTransparentCommandActive())
        return busy;
    csregen();
    return 0;
}

// True lets the caller go on. With false the user already has the message, so the caller just
// stops.
bool noTransparentRegen()
{
    if (!isTransparentCommandActive())
        return true;
    zrutPrintf(L"\n%s", rcCoreMsg(Message::NoRegenerationNow));
    return false;
}

void regenautoCmd()
{
    const wchar_t* const now = getSysVarInt(L"REGENMODE", 1) ? L"ON" : L"OFF";
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords, rcCoreMsg(Message::OnOff));
    input.prompt(rcCoreMsg(Message::RegenerateAutomatically), now);
    const int answer = input.GetKeyword();
    // An answer of 1 stores 1 and a higher one stores 0. With 0 the mode stays as it is, but a
    // pending regeneration is still made; a negative answer ends the command.
    if (answer > 0)
        setSysVarInt(L"REGENMODE", answer == 1);
    if (answer >= 0 && qrgpend())
        cregen();
}
