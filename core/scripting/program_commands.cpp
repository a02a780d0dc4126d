/*
 * Runs a command on behalf of a program and reports how it ended. zredCommandS packs its arguments
 * into a list for zredCmdS, which checks the caller and the tokens, lends the list to the caller's
 * stack item and runs the main command loop. Meanwhile AsCommand takes the caller off the running
 * programs. The remaining functions ask whether the user wants to break and keep the list of
 * command rejectors in each document.
 */
#include "scripting/program_commands.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "commands/CCmdThroat.h"
#include "commands/command_lookup.h"
#include "commands/CommandProcessor.h"
#include "commands/DocumentCommands.h"
#include "commands/machine.h"
#include "database/classic_lists.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "scripting/lisp_requests.h"

namespace
{

bool isPossibleAnswer(short type)
{
    return (type >= RTREAL && type <= RTLONG) || type == ItemType::ListBegin || type == ItemType::ListEnd;
}

bool isCommandName(const resbuf* token)
{
    if (token->restype != RTSTR || !token->value.stringValue)
        return false;
    FindCommandParams params(token->value.stringValue, false);
    // Aliases and commands that are loaded on demand count as names too.
    params.options |= CommandSearchOption::Aliases | CommandSearchOption::DemandLoad;
    return findCommand(params);
}

// The name of a command, then its answers.
bool areCommandTokens(const resbuf* tokens)
{
    // The list must have at least one token, as the first is read without a check; zredCmdS sees
    // to that. The loop then starts at the name again, which passes because a string is also a
    // possible answer.
    if (!isCommandName(tokens))
        return false;
    for (; tokens; tokens = tokens->next)
        if (!isPossibleAnswer(tokens->restype))
            return false;
    return true;
}

// The program that called is silent while its command runs, and has the word again afterwards.
class AsCommand
{
public:
    // The coroutine state is saved before the body overwrites it. The list is only lent to the
    // item, so it must live as long as this scope.
    AsCommand(CretinInfo& caller, CommandStackItem& item, const resbuf* tokens)
        : m_caller(caller), m_item(item), m_state(item.coroutineState())
    {
        item.lendZrxCmdList(const_cast<resbuf*>(tokens));
        item.setCoroutineState(RunsAsSubroutine);
        item.setInSubroutine(true);
        item.setStatus(ListStatus::Normal);
        caller.inZdsCommand = true;
        caller.PopRunningInfo();
    }
    ~AsCommand()
    {
        // Standing in a destructor, this also happens if the loop is left by an exception.
        m_caller.owner.PushRunningInfo(&m_caller);
        m_caller.inZdsCommand = false;
        m_item.setPaused(false);
        m_item.clearZrxCmdList();
        m_item.setInSubroutine(false);
        m_item.setCoroutineState(m_state);
    }
    AsCommand(const AsCommand&) = delete;
    AsCommand& operator=(const AsCommand&) = delete;

private:
    CretinInfo& m_caller;
    CommandStackItem& m_item;
    CoroutineState m_state;
};

} // namespace

int zredCmdS(const resbuf* tokens)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    CretinInfo* caller = throat ? throat->programs().GetRunningInfo() : nullptr;
    // A command needs a running program with a stack item, and one that hasn't been disabled.
    if (!caller || !caller->item || caller->disableCount > 0)
        return ListStatus::Rejected;
    // An empty list is a success without any effect.
    if (!tokens || tokens->restype == ItemType::None)
        return ListStatus::Normal;
    if (!areCommandTokens(tokens))
        return ListStatus::Error;

    ZrDocGlobals* document = GetDocGlobals();
    CommandProcessor* processor = GetRegenGlobals()->GetCommandProcessor();
    CommandStack& stack = processor->commandStack();
    // Both values are put back after the loop, because the command runs with its own.
    const int oldProgramInput = document->programInput();
    const short oldInvalid = nvalid;

    MainCmdLoopMode mode = LoopReadsNext;
    {
        const AsCommand scope(*caller, *caller->item, tokens);
        document->setProgramInput(1);
        // Cleared first, so that the question at the end is about this command and not an earlier
        // one.
        processor->setCommandWasCancelled(false);
        stack.setSubroutineTransitionState(SubroutineTransitionState::Starts);
        processor->mainCmdLoop(false, mode);
        stack.setSubroutineTransitionState(SubroutineTransitionState::None);
    }
    document->setProgramInput(oldProgramInput);
    nvalid = oldInvalid;
    throat->bag()->freeUndoLabel();
    // Only LoopStarts counts as a proper end of the loop; with another mode the cancel mark isn't
    // even looked at.
    if (mode != LoopStarts)
        return ListStatus::Error;
    return processor->CommandWasCancelled() ? ListStatus::Cancelled : ListStatus::Normal;
}

int zredCommandS(int type, ...)
{
    va_list values;
    va_start(values, type);
    // The list is released on return, when the command has finished with it.
    const std::unique_ptr<resbuf, int (*)(resbuf*)> tokens(zrutBuildListV(type, values), zrutRelRb);
    va_end(values);
    // A list that couldn't be built must be caught here, since zredCmdS would take null for an
    // empty list and report success.
    return tokens ? zredCmdS(tokens.get()) : ListStatus::Error;
}

bool zredUsrBrk()
{
    return usrbrk();
}

bool zredUsrBrkWithMessagePump()
{
    CCmdThroat* throat = GetActiveCmdThroat();
    return throat && throat->usrbrkWithMsgPump();
}

void zredRegisterCommandRejector(ZrEdCommandRejector* rejector)
{
    DocumentCommands* commands = documentCommands();
    // A rejector stands in the list once, however often it is registered.
    if (commands && std::find(commands->rejectors.begin(), commands->rejectors.end(), rejector) ==
                        commands->rejectors.end())
        commands->rejectors.push_back(rejector);
}

void zredUnRegisterCommandRejector(ZrEdCommandRejector* rejector)
{
    // Registering touches one document, but this goes through all of them, so no list keeps a
    // pointer to a rejector that is about to go.
    if (const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj())
        for (const ZrApDocImpDocument* document : documents->documents())
            std::erase(document->globals()->part<DocumentCommands>().rejectors, rejector);
}
