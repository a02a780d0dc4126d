#include "modules/commands/program_input.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "commandline/command_line.h"
#include "commandloop/command_loop.h"
#include "commandloop/program_input.h"
#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "input/CZrCoreInput.h"
#include "modules/commands/command_state.h"
#include "requests/DocumentInput.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selected/document_selections.h"
#include "throat/CCmdThroat.h"
#include "throat/command_lookup.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/CommandStack.h"
#include "throat/lisp_context.h"
#include "throat/lisp_requests.h"
#include "throat/program_commands.h"
#include "throat/running_commands.h"
#include "throat/script_stack.h"
#include "undo/undo_records.h"
#include "undo/undo_scope.h"

int zredCommandC(ProgramCallback callback, void* data, int type, ...)
{
    va_list values;
    va_start(values, type);
    const ValueList tokens(zrutBuildListV(type, values));
    va_end(values);
    return zredCmdC(callback, data, tokens.get());
}

int zredCommandS(int type, ...)
{
    va_list values;
    va_start(values, type);
    const ValueList tokens(zrutBuildListV(type, values));
    va_end(values);
    return tokens ? zredCmdS(tokens.get()) : ListStatus::Error;
}

bool zredUsrBrkWithMessagePump()
{
    CCmdThroat* throat = GetActiveCmdThroat();
    return throat && throat->usrbrkWithMsgPump();
}

void zredRegisterCommandRejector(ZrEdCommandRejector* rejector)
{
    DocumentCommands* commands = documentCommands();
    if (commands && std::find(commands->rejectors.begin(), commands->rejectors.end(), rejector) ==
                        commands->rejectors.end())
        commands->rejectors.push_back(rejector);
}

void zredUnRegisterCommandRejector(ZrEdCommandRejector* rejector)
{
    if (const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj())
        for (const ZrApDocImpDocument* document : documents->documents())
            std::erase(document->globals()->part<DocumentCommands>().rejectors, rejector);
}

namespace
{

constexpr unsigned RunsWithoutLock = 0x20000; // the command serves other programs itself

int locks = 0;
bool savedState = false;

ZrEdImpInputPointManager* inputPoints()
{
    const ZrApDocImpDocument* document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    return document ? document->inputPointManagerImp() : nullptr;
}

} // namespace

bool zredSetOLELock(int, int flags)
{
    constexpr int ByOtherProgram = 0x10000;
    const CommandStackItem* running = GetCurrentCommand();
    if (!running)
        return false;
    if (running->flags() & RunsWithoutLock)
        return true;
    if (!curDwg)
        return false;
    const CCmdThroat* throat = GetActiveCmdThroat();
    const bool isBusy = throat && !throat->IsCmdThroatQuiescent();
    if (!isBusy && locks == 0) {
        if (!saveZORVState(flags | ByOtherProgram))
            return false;
        savedState = true;
        uscan(true, L"OLEAPPLICATION"); // all that the program changes is one step
        if (ZrEdImpInputPointManager* points = inputPoints())
            points->endQuiescentState();
    }
    ++locks;
    return true;
}

bool zredClearOLELock(int)
{
    const CommandStackItem* running = GetCurrentCommand();
    if ((running && running->flags() & RunsWithoutLock) || locks == 0)
        return true;
    if (--locks > 0 || !std::exchange(savedState, false))
        return true;
    set_tbfr_empty();
    restoreZORVState(); // which ends the step of UNDO
    if (ZrEdImpInputPointManager* points = inputPoints())
        points->beginQuiescentState();
    return true;
}

bool zredZorvInQuiescentState()
{
    return zorvInQuiescentState();
}

bool zredPostCommand(const wchar_t* text)
{
    return postCommandString(text, true);
}

bool zredResumingInvocation()
{
    const ZrSlContext* const context = zredVVC();
    return context && context->restoreYourState();
}

bool zrslRespondToPendingInputBegin(ZrSlContext* context, ZrSlFuncId id, bool returns)
{
    if (!context)
        return false;
    const bool answers = context->inputPending();
    if (answers || (returns && context->saveYourState()))
        context->decrementCallLevel(id);
    return answers;
}

CommandStackItem* zredGetVlContextKey()
{
    const CCmdThroat* const throat = GetActiveCmdThroat();
    return throat ? throat->getRunningCommandStackItem() : nullptr;
}

bool postCommandString(const wchar_t* text, bool echo)
{
    const bool cancels = ZrString(text).compareNoCase(L"CANCELCMD") == 0;
    if (cancels && CCmdThroat::IsQuiescent())
        return true;
    return CCmdThroat::stuff(cancels ? L"\x1C" : text, false, echo, true, cancels) == 0;
}

void SuspendScript()
{
    const CCmdThroat* const throat = GetActiveCmdThroat();
    if (throat && throat->scriptControl() && throat->scriptControl()->isScriptActive())
        throat->scriptControl()->suspend();
}

bool zredDocHasSuspendedScript(ZrApDocument* document)
{
    const CCmdThroat* const throat =
        document ? static_cast<ZrApDocImpDocument*>(document)->GetCmdThroat() : nullptr;
    return throat && throat->scriptControl() && throat->scriptControl()->isSuspended();
}
