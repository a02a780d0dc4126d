// What documents ask before they are locked and unlocked.
#include "application/messages.h"
#include "application/script_host.h"
#include "application/ZrRegenGlobals.h"
#include "documents/DocumentActivity.h"
#include "documents/lock_hooks.h"
#include "documents/message_names.h"
#include "documents/ZrApDocImpDocument.h"
#include "input/CZrGetUserInput.h"
#include "requests/prompts.h"
#include "requests/request_bits.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "throat/running_commands.h"
#include "viewports/view_setup.h"
#include "window/ZrApViewImp.h"

namespace
{
// The cast is there because getCurrentCommandFor takes a document that isn't const.
ZrString runningCommand(const ZrApDocImpDocument& document)
{
    ZrString name;
    getCurrentCommandFor(const_cast<ZrApDocImpDocument*>(&document), name);
    return name;
}

// A question would get in the way of a tool that is active in the view; without a view there is
// none to disturb.
bool mayAskUser(const ZrApDocImpDocument& document)
{
    const ZrApViewImp* const view = document.viewImp();
    return !view || !view->activeTool();
}

bool triesAgain(const wchar_t* fileName)
{
    // Where a script or a script host gives the answers, nobody could reply, so the lock fails
    // without a question.
    if (!GetActiveCmdThroat() || activity().scriptAnswers || scriptHost())
        return false;
    const ZrString keywords = rcCoreMsg(Message::TryAgainWords);
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords, keywords);
    prompt(ZrString::format(rcCoreMsg(Message::DocumentIsBusy), fileName));
    // Only keyword number 1 counts as yes; with any other result the caller gives up.
    return input.GetKeyword() == 1;
}

// Resets the UCS only when regen asks for it and no command is left on the stack.
void willUnlock(const ZrApDocImpDocument& document)
{
    const ZrRegenGlobals& regen = *document.zorvRegenGlobals();
    if (regen.getRestoreUCS() &&
        GetCommandStack(document.globals())->depth() == 0) // function keys lock it too
        resetDUCS();
}

// Fills the hooks while statics are initialized; the order has to match the members of lockHooks.
[[maybe_unused]] const bool answersLocks = [] {
    lockHooks = {runningCommand, mayAskUser, triesAgain, willUnlock};
    return true;
}();
} // namespace
