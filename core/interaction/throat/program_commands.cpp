/*
 * Lets programs run commands and give the answers to their prompts. zredCmdS runs a list at once,
 * while its caller waits; zredCmdC stores a copy with a callback at its end, and runQueuedCommands
 * works through it later. Both use runCommands, which turns the command loop while prompts fetch
 * their answers through nextProgramAnswer. The coroutine state on the program's stack item tells
 * whether tokens are queued, a command runs, or a callback runs or has returned, and its status
 * tells a callback what went wrong.
 */
#include "throat/program_commands.h"

#include <algorithm>

#include "application/document_region.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_lists.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "throat/CCmdThroat.h"
#include "throat/command_lookup.h"
#include "throat/command_processors.h"
#include "throat/CommandLoop.h"
#include "throat/CommandProcessor.h"
#include "throat/lisp_requests.h"
#include "throat/machine.h"
#include "throat/script_stack.h"

namespace
{

bool isPossibleAnswer(short type)
{
    // The codes from RTREAL to RTLONG are taken as one closed range; the two list marks are added
    // by hand.
    return (type >= RTREAL && type <= RTLONG) || type == ItemType::ListBegin || type == ItemType::ListEnd;
}

bool isCommandName(const resbuf* token)
{
    // The token itself must not be null; zredCmdS has made sure of that.
    if (token->restype != RTSTR || !token->value.stringValue)
        return false;
    FindCommandParams params(token->value.stringValue, false);
    params.options |= CommandSearchOption::Aliases | CommandSearchOption::DemandLoad;
    return findCommand(params);
}

bool arePossibleAnswers(const resbuf* tokens)
{
    // An empty rest passes, so a command's name alone is a valid list.
    for (; tokens; tokens = tokens->next)
        if (!isPossibleAnswer(tokens->restype))
            return false;
    return true;
}

// The name of a command, then its answers.
bool areCommandTokens(const resbuf* tokens)
{
    return isCommandName(tokens) && arePossibleAnswers(tokens);
}

// The program that called is silent while its command runs, and has the word again afterwards.
class AsCommand
{
public:
    // The old coroutine state is saved before it is replaced: a command may be run from inside a
    // callback, and callBack has to find CallbackRuns again afterwards. Resetting the status makes
    // the program forget an earlier cancel. PopRunningInfo comes last, and from then on
    // callingProgram() no longer finds this caller.
    AsCommand(CretinInfo& caller, CommandStackItem& item, const DestroyedDocWatcher& drawing)
        : m_caller(caller), m_item(item), m_drawing(drawing), m_state(item.coroutineState())
    {
        item.setCoroutineState(RunsAsSubroutine);
        item.setInSubroutine(true);
        item.setStatus(ListStatus::Normal);
        caller.inZdsCommand = true;
        caller.PopRunningInfo();
    }
    ~AsCommand()
    {
        // Caller and item belong to the drawing, so neither may be touched once it is gone.
        if (m_drawing.isDestroyed())
            return; // the command has closed it
        m_caller.owner.PushRunningInfo(&m_caller);
        m_caller.inZdsCommand = false;
        m_item.setPaused(false);
        m_item.setInSubroutine(false);
        m_item.setCoroutineState(m_state);
    }
    AsCommand(const AsCommand&) = delete;
    AsCommand& operator=(const AsCommand&) = delete;

private:
    CretinInfo& m_caller;
    CommandStackItem& m_item;
    const DestroyedDocWatcher& m_drawing;
    CoroutineState m_state;
};

// Runs what stands in the caller's list, up to the next callback.
int runCommands(CretinInfo& caller)
{
    ZrDocGlobals* document = GetDocGlobals();
    CommandProcessor* processor = GetCommandProcessor();
    CommandStack& stack = processor->commandStack();
    // Both are put back after the loop, because commands can be nested and the outer one still
    // relies on them.
    const int oldProgramInput = document->programInput();
    const short oldInvalid = nvalid;

    // Declared ahead of the scope below, since the destructor of AsCommand still asks it.
    DestroyedDocWatcher drawing;
    drawing.setDocToWatch(document->document(), true);
    MainCmdLoopMode mode = LoopReadsNext;
    {
        const AsCommand scope(caller, *caller.item, drawing);
        document->setProgramInput(1);
        processor->setCommandWasCancelled(false);
        stack.setSubroutineTransitionState(SubroutineTransitionState::Starts);
        commandLoop.run(*processor, false, mode);
        // Leaves at once, because the document's globals and the stack went with the drawing.
        if (drawing.isDestroyed())
            return ListStatus::Cancelled;
        stack.setSubroutineTransitionState(SubroutineTransitionState::None);
    }
    document->setProgramInput(oldProgramInput);
    nvalid = oldInvalid;
    caller.owner.throat()->bag()->freeUndoLabel();
    // The loop reports in `mode` how it stopped, and anything but LoopStarts counts as an error.
    // Whether the command was cancelled matters only after that.
    if (mode != LoopStarts)
        return ListStatus::Error;
    return processor->CommandWasCancelled() ? ListStatus::Cancelled : ListStatus::Normal;
}

CretinInfo* callingProgram()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    CretinInfo* const caller = throat ? throat->programs().GetRunningInfo() : nullptr;
    // A program counts if it stands on the command stack and isn't disabled at the moment.
    return caller && caller->item && caller->disableCount == 0 ? caller : nullptr;
}

// A callback stands in the list behind the answers after which it is called.
resbuf* newCallback(ProgramCallback function, void* data)
{
    resbuf* const item = zrutNewRb(ItemType::Callback);
    // The two halves of the name carry two pointers, function first and data second; callBack
    // reads them in the same order.
    item->value.nameValue = {reinterpret_cast<std::int64_t>(function), reinterpret_cast<std::int64_t>(data)};
    return item;
}

bool isCallback(const resbuf* token)
{
    return token && token->restype == ItemType::Callback;
}

void skipAnswers(CommandStackItem& item)
{
    // Stops on the callback without passing it, or at the end of the list.
    while (item.currentZrxCmdListItem() && !isCallback(item.currentZrxCmdListItem()))
        item.setCurrentZrxCmdListItem(item.currentZrxCmdListItem()->next);
}

void callBack(CretinInfo& program)
{
    CommandStackItem& item = *program.item;
    // Copied out before clearZrxCmdList drops the list that holds it.
    const zds_name callback = item.currentZrxCmdListItem()->value.nameValue;
    item.clearZrxCmdList();
    // With this state the callback may queue more tokens by zredCmdC, which refuses while others
    // are still queued.
    item.setCoroutineState(CallbackRuns);
    // The wish holds for one round: a callback that wants to be called after the next cancel too
    // must ask again.
    item.setCallsBackOnCancel(false);
    program.owner.PushRunningInfo(&program);
    reinterpret_cast<ProgramCallback>(callback[0])(reinterpret_cast<void*>(callback[1]));
    program.PopRunningInfo();
    // If the callback has queued more, the state is HasQueuedTokens by now and must stay so;
    // otherwise the program has nothing further to give.
    if (item.coroutineState() == CallbackRuns)
        item.setCoroutineState(CallbackReturned);
}

// The stack item of the program whose command or callback runs.
CommandStackItem* callbackItem()
{
    const CretinInfo* const caller = callingProgram();
    return caller && caller->item->coroutineState() == CallbackRuns ? caller->item : nullptr;
}

} // namespace

int zredCmdS(const resbuf* tokens)
{
    CretinInfo* const caller = callingProgram();
    if (!caller)
        return ListStatus::Rejected;
    // An empty list is a success that runs nothing.
    if (!tokens || tokens->restype == ItemType::None)
        return ListStatus::Normal;
    // The first token must name a command. Tokens that are already queued occupy the item's list,
    // and lending another would displace them.
    if (!areCommandTokens(tokens) || caller->item->coroutineState() == HasQueuedTokens)
        return ListStatus::Error;
    // Lent, not handed over: the tokens remain the caller's, so the item is made to forget them
    // before the return.
    caller->item->lendZrxCmdList(const_cast<resbuf*>(tokens));
    const int status = runCommands(*caller);
    caller->item->lendZrxCmdList(nullptr);
    return status;
}

// ---- Commands that run when their program has returned

int zredCmdC(ProgramCallback callback, void* data, const resbuf* tokens)
{
    CretinInfo* const caller = callingProgram();
    if (!caller)
        return ListStatus::Rejected;
    const bool isEmpty = !tokens || tokens->restype == ItemType::None;
    // Unlike in zredCmdS, the first token needn't be a command's name: when a callback runs in the
    // middle of a command, its tokens are the next answers to that command.
    if (!callback || (!isEmpty && !arePossibleAnswers(tokens)) ||
        caller->item->coroutineState() == HasQueuedTokens)
        return ListStatus::Error;
    // Copied because the tokens are used after this call has returned, when the caller's list may
    // be gone. A name and a point become name, point, callback; an empty list becomes the callback
    // alone.
    resbuf* const queued = isEmpty ? nullptr : zrutCopyRb(tokens);
    resbuf* last = queued;
    while (last && last->next)
        last = last->next;
    resbuf* const end = newCallback(callback, data);
    if (last)
        last->next = end;
    caller->item->setZrxCmdListHead(queued ? queued : end);
    caller->item->setCoroutineState(HasQueuedTokens);
    return ListStatus::Normal;
}

void runQueuedCommands(CretinInfo& program)
{
    CommandStackItem& item = *program.item;
    DestroyedDocWatcher drawing;
    drawing.setDocToWatch(GetDocGlobals()->document(), true);
    // Each round runs the commands up to the callback and then calls it. If the callback queues
    // more, the list is filled again and another round follows.
    while (item.currentZrxCmdListItem()) {
        const int status =
            isCallback(item.currentZrxCmdListItem()) ? ListStatus::Normal : runCommands(program);
        // Program and item may have gone with the drawing, so not even the list is cleared.
        if (drawing.isDestroyed())
            return;
        if (status == ListStatus::Cancelled) {
            // Set for zredCmdCWasCancelled, which the callback may ask. The remaining answers were
            // meant for the cancelled command and are skipped. Without a wish to be called on
            // cancel, the callback is dropped along with the list.
            item.setStatus(ListStatus::Cancelled);
            skipAnswers(item);
            if (!item.callsBackOnCancel())
                break;
        }
        // runCommands has made the program the running one again, and callBack makes it so by
        // itself.
        program.PopRunningInfo();
        if (isCallback(item.currentZrxCmdListItem()))
            callBack(program);
        if (drawing.isDestroyed())
            return;
    }
    item.clearZrxCmdList();
}

const resbuf* nextProgramAnswer()
{
    CCmdThroat& throat = *GetActiveCmdThroat();
    CommandStack& commands = *throat.commandStack();
    // The answers are used up while the command still asks, so the callback runs in the middle of
    // it. It may queue new answers, or again nothing but a callback, hence the loop. Null at the
    // end means that the program has nothing more to say.
    while (isCallback(commands.currentZrxCmdListItem())) {
        ZrDocGlobals* const document = GetDocGlobals();
        const int oldProgramInput = document->programInput();
        document->setProgramInput(0); // what the callback asks is for the user
        callBack(*throat.getNextCommandStackItemToRun()->associatedCretin());
        document->setProgramInput(oldProgramInput);
    }
    return commands.currentZrxCmdListItem();
}

bool programGivesObjects()
{
    const auto isObject = [](const resbuf* token) {
        return token && (token->restype == RTENAME || token->restype == RTPICKS);
    };
    const bool isAnswering = GetDocGlobals()->programInput() == ProgramInput::Supplies;
    const resbuf* const first = isAnswering ? nextProgramAnswer() : nullptr;
    // Looks ahead without using up anything: true if the next two tokens both are entities or
    // selection sets.
    return isObject(first) && isObject(first->next);
}

// A program may go on first, and read what the command has made: that has followed by then.
static const resbuf* nextAnswerAtRest()
{
    bool& isAtWork = activityOf(*GetDocGlobals()).ownCommandRuns;
    const bool wasAtWork = isAtWork;
    // The callback runs while the command doesn't count as being at work; the guard restores the
    // flag on every way out, a throw included.
    const ZrScopeGuard rest([&] { isAtWork = false; }, [&] { isAtWork = wasAtWork; });
    return nextProgramAnswer();
}

void skipProgramAnswer(std::initializer_list<const wchar_t*> texts)
{
    // When no program supplies the answers, the word is skipped in the running script, or else in
    // the script host.
    if (GetDocGlobals()->programInput() != ProgramInput::Supplies) {
        if (activity().scriptAnswers)
            GetActiveCmdThroat()->scriptControl()->skipWord(texts);
        else if (scriptHost())
            scriptHost()->skipAnswer(texts);
        return;
    }
    const resbuf* const token = nextAnswerAtRest();
    const auto isGiven = [token](const wchar_t* text) {
        return token && token->restype == RTSTR && ZrString(token->value.stringValue).equalsNoCase(text);
    };
    // A token is passed over if it equals one of the texts, in upper or lower case; any other one
    // stays for the next prompt.
    if (std::ranges::any_of(texts, isGiven))
        GetActiveCmdThroat()->commandStack()->advanceToNextZrxCmdListItem();
}

void skipProgramAnswers()
{
    if (CommandStackItem* const program = GetActiveCmdThroat()->getNextCommandStackItemToRun())
        skipAnswers(*program);
}

// What a program gives behind a mistake was meant for a command that goes well. Where nothing in it catches
// that, it fails itself.
static void leaveAnswers()
{
    const ZrDocGlobals* const document = GetDocGlobals();
    // Nothing is supplied by a program here, so the mistake stops the scripts instead.
    if (!document || document->programInput() != ProgramInput::Supplies)
        return stopScripts();
    const CCmdThroat* const throat = GetActiveCmdThroat();
    if (CommandStackItem* const program = throat ? throat->getNextCommandStackItemToRun() : nullptr) {
        // The callback behind the skipped answers still runs, and learns through
        // programAnswerWasRefused what has happened.
        skipAnswers(*program);
        program->setStatus(ListStatus::Rejected);
    }
}

// Registers leaveAnswers when statics are initialised; the constant has no other use.
[[maybe_unused]] static const bool followsMistakes = mistakeIsMade.follow(leaveAnswers);

bool programLeavesRestToUser()
{
    const CommandStack& commands = *GetActiveCmdThroat()->commandStack();
    // Searched from the top of the stack, so the innermost program that runs a command decides.
    // True if its callback returned without queueing anything, as the prompts that are still to
    // come then find no answer in the list.
    for (int level = commands.depth(); level >= 0; --level)
        if (const CommandStackItem* const item = commands.item(level); item && item->inSubroutine())
            return item->coroutineState() == CallbackReturned;
    return false;
}

void zredCallBackOnCancel()
{
    // Does nothing when no program is calling.
    if (const CretinInfo* const caller = callingProgram())
        caller->item->setCallsBackOnCancel(true);
}

bool zredCmdCWasCancelled()
{
    // Outside a callback there is no item, and the answer is false even after a cancel.
    const CommandStackItem* const item = callbackItem();
    return item && item->status() == ListStatus::Cancelled;
}

bool programAnswerWasRefused()
{
    const CommandStackItem* const item = callbackItem();
    return item && item->status() == ListStatus::Rejected;
}

void zredImpClearCmdCWasCancelled()
{
    // Either test being true proves that callbackItem() isn't null. Afterwards both tests give
    // false for the rest of this callback, unless another command fails.
    if (zredCmdCWasCancelled() || programAnswerWasRefused())
        callbackItem()->setStatus(ListStatus::Normal);
}

bool zredUsrBrk()
{
    return usrbrk();
}
