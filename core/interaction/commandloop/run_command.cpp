/*
 * Takes a prepared command through its start, its run and its end, either on its own or inside a
 * question of another command. runTheCommand does the first and xparent the second, by way of
 * runInside. Both need cmd_start to put the prepared item in place as the current one, and cmd_end
 * to finish it, even when a listener has refused the command. A command may close its own
 * document, so both watch for that and then leave without touching the document's state. They
 * share the command stack, the commandInProgress bits and the typed text.
 */
#include <tuple>

#include "application/alerts.h"
#include "application/document_region.h"
#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "commandloop/command_loop.h"
#include "commandloop/message_names.h"
#include "commandloop/program_input.h"
#include "database/ZrDbTransactionManager.h"
#include "display/display_queue.h"
#include "documents/DocumentCommands.h"
#include "documents/low_memory.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "input/CZrCoreInput.h"
#include "notices/following.h"
#include "registry/command_flags.h"
#include "registry/command_registry.h"
#include "registry/ZrEdCommand.h"
#include "reporting/fatal_error.h"
#include "requests/DocumentInput.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selected/document_selections.h"
#include "selection/current_selection.h"
#include "selection/pick_first.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "throat/context_menu.h"
#include "throat/lisp_requests.h"
#include "throat/machine.h"
#include "throat/module_failures.h"
#include "throat/program_commands.h"
#include "throat/script_stack.h"
#include "undo/ZrDocUndoController.h"

namespace
{

constexpr short TransparentRuns = 0x2;

// Commands run inside a read of another one. What that one had read stands again when this ends.
class SavedInput
{
public:
    SavedInput() : m_text(tbfr), m_invalid(nvalid), m_input(documentInput())
    {
        if (m_input)
            m_prompts = {m_input->mainPrompt, m_input->secondaryPrompt};
    }
    ~SavedInput()
    {
        setTypedText(m_text);
        nvalid = m_invalid;
        if (m_input && m_input == documentInput()) // else the document is gone
            std::tie(m_input->mainPrompt, m_input->secondaryPrompt) = m_prompts;
    }
    SavedInput(const SavedInput&) = delete;
    SavedInput& operator=(const SavedInput&) = delete;

private:
    ZrString m_text;
    short m_invalid;
    // Compared with the current input before it is followed, because it may point into a document
    // that no longer exists.
    DocumentInput* m_input;
    std::pair<ZrString, ZrString> m_prompts;
};

// Objects that were picked before the command: it takes them, leaves them, or they are let go.
void treatPicked(unsigned flags)
{
    const DocumentSelections* const selections = documentSelections();
    const bool areTaken = flags & CommandFlag::UsesPickFirst;
    // KeepsPickFirst wins over UsesPickFirst. With nothing picked, a command that doesn't take
    // objects is done here, but one that does goes on, so hide or clear also runs for an empty
    // set.
    if (flags & CommandFlag::KeepsPickFirst || !selections || (!areTaken && selections->picked.is_empty()))
        return;
    // Whatever the calls below do to the typed text and the prompts is undone when this goes out
    // of scope.
    const SavedInput input;
    if (!areTaken)
        pickedFirst().letGo();
    else if (pickFirstOn())
        pickedFirst().hide();
    else
        pickedFirst().clear();
}

// A listener has vetoed it, and won't say so. What was to answer it must not run as commands.
void tellHeldBack(const ZrString& name)
{
    say(Message::CommandHeldBack, name);
    // The rest of the script was written as answers to this command; without the stop, its next
    // line would be read as a command name.
    GetActiveCmdThroat()->scriptControl()->stop();
}

} // namespace

// They select and snap as others do, which draws what waits, and read nothing else of the picture: a script
// that makes a sheet with several of them draws it once.
static bool setsUpSheets(const CommandStackItem* command)
{
    // An item on the stack need not have a command object, so both pointers are tested.
    return command && command->command() &&
           isOneOf(command->command()->globalName(),
                   {L"-LAYOUT", L"DVIEW", L"MSPACE", L"MVIEW", L"PSPACE", L"VPLAYER", L"ZOOM"});
}

int runTheCommand()
{
    CommandProcessor* processor = GetCommandProcessor();
    if (!processor || !processor->commandStack().prepared())
        return RunResult::Normal;

    // Must be read before cmd_start, which turns the prepared item into the running one. Drawing
    // waits only if the command needs no picture and more input is already there.
    const bool mayDrawLater = processor->commandStack().prepared()->flags() & CommandFlag::NeedsNoPicture &&
                              ZrApAppImp::theApp()->hasTypedAhead();
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    ZrLowMemCheckHelper memory;
    const bool hasMemory = !memory.isCmdCancelled();
    // cmd_start stands first so that it also runs when memory is short. Were it skipped, cmd_end
    // below would have no item of this command to end.
    const bool allowed = cmd_start() && hasMemory;
    if (!hasMemory)
        processor->setCommandWasCancelled(true);
    const CommandStackItem* const item = GetCurrentCommand();
    if (!mayDrawLater)
        setsUpSheets(item) ? generateQueuedObjects(true) : generateQueuedGraphics(true);
    // A copy, because the item is finished by cmd_end before tellHeldBack needs its name.
    const ZrString name = item ? item->shownName() : ZrString();
    const int result = allowed ? Command::doCommand() : RunResult::Normal;
    // The undo controller and the lock used below belong to the current document, so none of this
    // may follow once it is destroyed.
    if (watcher.isDestroyed())
        return result;
    cmd_end(false);
    // Short memory also keeps the command from running, but that is not a veto and gets no such
    // message.
    if (!allowed && hasMemory)
        tellHeldBack(name);
    if (result == RunResult::Quit)
        ZrApDocImpManager::zrDocMgrObj()->unlockCurDocument();
    return result;
}

bool cmd_start()
{
    CommandProcessor* processor = GetCommandProcessor();
    // Nothing prepared counts as allowed, so that a caller without a stack item isn't told of a
    // veto.
    if (!processor || !processor->commandStack().prepared())
        return true;
    const CommandStackItem* item = processor->commandStack().start();
    // A command inside another leaves the picked objects to the outer one; runInside sets this bit
    // before it calls. Otherwise the selection is stored first, since treatPicked may empty it.
    if (!(GetDocGlobals()->commandInProgress() & TransparentRuns)) {
        zredStorePickfirstSelectionSetIfRequested();
        treatPicked(item->flags());
    }
    return item->isCommandStartAllowed();
}

void cmd_end(bool redraw)
{
    CommandProcessor* processor = GetCommandProcessor();
    if (!processor)
        return;
    // The two undo calls enclose the end of the item and the taking back of transactions, so both
    // fall between them.
    ZrDocUndoController* undo = curDocUndoController();
    undo->cmd_end_Begin();
    // The name must be fetched while the item is still current; after end() it may belong to the
    // outer command or to none.
    const CommandStackItem* const ending = GetCurrentCommand();
    const ZrString name = ending && ending->command() ? ending->command()->globalName() : L"";
    processor->commandStack().end();

    // Open transactions are taken back only when the outermost command ends. If ZOOM ends inside
    // LINE, the depth falls from 2 to 1 and what LINE has open stays open.
    if (processor->commandStack().depth() == 0 && takeBackOpenTransactions())
        say(Message::ChangesTakenBack, name);
    zredEnableOleMessageFilter(true);
    undo->cmd_end_End();
    if (redraw)
        synchZorvDisplay(true);
}

// ---- "'ZOOM" while another command asks

namespace
{

bool isClipboardCommand(const ZrEdCommand* command)
{
    const ZrString name(command->globalName());
    return name == L"COPYCLIP" || name == L"CUTCLIP" || name == L"PASTECLIP";
}

// DVIEW turns the view while it asks: only what leaves view and drawing alone may run inside.
bool mayRunInDview(const ZrEdCommand* command)
{
    // SETVAR is known by its function, the others by their global names.
    const ZrString name(command->globalName());
    return name == L"?" || name == L"HELP" || name == L"GRAPHSCR" || name == L"TEXTSCR" ||
           command->functionAddr() == ccSETVAR;
}

void runInside(CommandStackItem& item)
{
    ZrDocGlobals* document = GetDocGlobals();
    // Kept to be put back at the end: with 1 running, the value is 3 while the inner command runs
    // and 1 again afterwards.
    const short running = document->commandInProgress();
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(zrDocManagerPtr()->curDocument(), true);

    item.setIsRunningTransparently();
    document->setCommandInProgress(running | TransparentRuns);
    // After a veto the command doesn't run, but cmd_end still has to remove the item that
    // cmd_start put on the stack.
    if (cmd_start()) {
        generateQueuedGraphics(true); // also what the outer command has left for later
        Command::doCommand();
    }
    if (watcher.isDestroyed())
        return;
    cmd_end(false);
    // Wrong input left by the inner command is reported here, unless the user cancelled. Then the
    // mark is cleared, and the SavedInput in xparent gives the outer command its own mark back.
    if (nvalid && !cancel()) {
        invalid_msg();
        beep();
    }
    nvalid = 0;
    document->setCommandInProgress(running);
}

// The outer command still waits: tell which one it is, and what it wants.
void resumeOuter(const CommandStack& stack)
{
    const CommandStackItem* outer = stack.depth() > 0 ? stack.current() : nullptr;
    if (outer && muttering())
        say(Message::Resuming, outer->shownName());
    prompt(nullptr);
}

} // namespace

bool verifyTransparentCommandCanStart(ZrEdCommand* command, ZrEdCommand* outer, int& reported)
{
    const CommandProcessor* processor = GetCommandProcessor();
    if (!command || !processor)
        return false;
    const CommandStack& stack = const_cast<CommandProcessor*>(processor)->commandStack();
    // A command of the core's table can't run inside itself, at whatever depth it waits. Commands
    // from elsewhere aren't held to this.
    if (command->commandFlags() & CommandFlag::CoreTable && stack.findZrEdCommand(command, stack.depth()) > 0)
        return false;
    if (outer && ZrString(outer->globalName()) == L"DVIEW" && !mayRunInDview(command))
        return false;
    // Only this refusal tells the user why, and `reported` lets xparent know it. The other
    // refusals are silent, so the text can still serve as an answer to the outer command.
    if (isClipboardCommand(command)) {
        say(Message::NotInsideCommand);
        reported = 1;
        return false;
    }
    return true;
}

bool xparent(const wchar_t* text, bool keyboardInput)
{
    CommandProcessor* processor = GetCommandProcessor();
    // False from this function means that the text was not used up and the caller may read it as
    // ordinary input.
    if (!processor || !processor->commandStack().verifyCommandNestedDepth())
        return false;
    CommandStack& stack = processor->commandStack();

    ZrString typed(text), group, name;
    ZrEdCommand* command = nullptr;
    bool handled = false;
    // The origin of the text is changed just for the lookup and put back at once, before anything
    // runs.
    const unsigned char fromKeyboard = processor->fromKeyboard();
    processor->setFromKeyboard(keyboardInput ? 0 : FromKeyboard::Program);
    const int found = getCmdIndexFromCommandNameInTbfr(typed, command, group, name, handled, false, false);
    processor->setFromKeyboard(fromKeyboard);
    if (found == LookupResult::LispQueued)
        return true;

    // A command that was found now waits as the prepared item. Without one, `handled` tells
    // whether the lookup has dealt with the text in another way.
    CommandStackItem* item = stack.prepared();
    if (!item) {
        if (handled) // a message stands below the prompt now
            prompt(nullptr);
        return handled;
    }
    item->setGroupName(group);
    int reported = 0;
    const ZrEdCommand* outer = stack.current()->command();
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    // The lock comes last: if an earlier test fails, none has been taken and none has to be given
    // back.
    const bool runs =
        item->prefix() & CommandPrefix::Transparent &&
        verifyTransparentCommandCanStart(item->command(), const_cast<ZrEdCommand*>(outer), reported) &&
        documents->lockCurDocument(item->shownName(), Command::getLockModeFromCommandFlags(item->flags()),
                                   true, false) == Zorv::eOk;
    if (!runs) {
        // The refused item must not stay prepared, or the next call of runTheCommand would start
        // it.
        item->clear();
        if (reported)
            prompt(nullptr);
        return reported != 0;
    }
    ZrApDocument* document = documents->curDocument();
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(document, true);
    {
        // The inner block ends before resumeOuter prints, so the prompts of the outer command are
        // back by then.
        const SavedInput input;
        runInside(*item);
    }
    // runInside also returns early in this case but doesn't say so, hence a watcher of its own
    // here.
    if (watcher.isDestroyed())
        return true;
    documents->unlockCurDocument();
    resumeOuter(stack);
    return true;
}

// ---- Names

void Command::astrncpy(wchar_t* to, const wchar_t* from, unsigned max)
{
    // The closing zero comes on top of `max`, so `to` needs room for max + 1 characters. With 3,
    // "LINE" becomes "LIN" and fills four places; with 0, just the zero is written.
    while (max-- > 0 && *from)
        *to++ = *from++;
    *to = 0;
}

bool Command::UseCommandLineUI()
{
    const CommandStackItem* running = GetCurrentCommand();
    return running && running->usesCommandLine();
}

// ---- Small things around commands

void scriptbrk()
{
    constexpr unsigned Backspace = 8, ControlC = 3;
    CCmdThroat* throat = GetActiveCmdThroat();
    CZrScriptControlStack* script = throat ? throat->scriptControl() : nullptr;
    bool told = false;
    // Takes the keys that are already waiting and returns when there are none. Backspace or Ctrl+C
    // suspends the script. Other keys are swallowed, and the first of them brings the hint: for
    // "a", "b", Backspace it appears once, at "a".
    while (script && script->isScriptActive() && throat->conrdy()) {
        const unsigned key = throat->conin();
        if (key == Backspace || key == ControlC) {
            script->suspend();
        } else if (!std::exchange(told, true)) {
            say(Message::StopScriptHow);
            beep();
        }
    }
}

void cancel_msg()
{
    say(Message::Cancelled);
}

void invalid_msg()
{
    say(Message::Invalid);
}
