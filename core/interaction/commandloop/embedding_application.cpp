#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "commandloop/command_loop.h"
#include "coordinates/status_line.h"
#include "display/display_queue.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/dragger.h"
#include "dynamicinput/CZrPointerInput.h"
#include "registry/command_flags.h"
#include "selection/pick_first.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"

static std::vector<void (*)()>& followers()
{
    static std::vector<void (*)()> functions;
    return functions;
}

bool whenCommandHasEnded(void (*follow)())
{
    followers().push_back(follow);
    return true;
}

void tellCommandHasEnded()
{
    for (void (*const follow)() : followers())
        follow();
}

// ---- An embedding application works in the editor as if it were a command

bool saveZORVState(int flags)
{
    constexpr const wchar_t* Name = L"OLEAPPLICATION";
    CommandProcessor* processor = GetCommandProcessor();
    if (!processor || !CommandProcessor::verifyCommandFlags(Name, 0, static_cast<unsigned>(flags)))
        return false;
    GetDocGlobals()->setCommandInProgress(1);
    documentCommands()->repeated = false;
    processor->setQuitPending(false);

    const bool keepsPicked = flags & CommandFlag::KeepsPickFirst;
    processor->setAutoDraw(keepsPicked);
    if (!keepsPicked && !(flags & CommandFlag::UsesPickFirst)) {
        pickedFirst().letGo();
    } else if (!keepsPicked && pickFirstOn()) {
        pickedFirst().hide();
    } else if (!keepsPicked) {
        pickedFirst().clear();
    }
    if (!documentCommands()->pendingName.empty())
        Command::savecmd();
    return true;
}

void restoreZORVState()
{
    CommandProcessor* processor = GetCommandProcessor();
    if (!processor)
        return;
    synchZorvDisplay(false);
    processor->setLastCommandInError(nvalid);
    scriptbrk();
    dragoff(true);
    if (!processor->autoDraw())
        pickedFirst().show();
    generateQueuedGraphics(true);
    uscan(false, nullptr);
    GetDocGlobals()->setCommandInProgress(0);
    modelupd(0);
    tellCommandHasEnded();
    doRegenIfNeeded();
}
