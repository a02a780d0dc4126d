/*
 * Runs the command loop of one document as a chain of steps, each of which names the next: begin a
 * pass, prompt, read, find the name, run the command, end it. What a pass has learned is kept in
 * the CommandProcessor, so the loop can return in the middle, with a mode that says why, and be
 * entered again at the right step. Whatever lets messages through may close or switch the
 * document, so the steps check for that before they go on. The lock taken for a command is given
 * back in its last step.
 */
#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/document_region.h"
#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "commandline/command_line.h"
#include "commandline/command_prompt.h"
#include "commandline/typed_commands.h"
#include "commandloop/command_loop.h"
#include "commandloop/live_preview.h"
#include "commandloop/message_names.h"
#include "commandloop/private/undo_limit.h"
#include "coordinates/status_line.h"
#include "database/ZrDbDatabase.h"
#include "display/display_queue.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "documents/low_memory.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/dragger.h"
#include "dynamicinput/CZrDynInput.h"
#include "dynamicinput/CZrPointerInput.h"
#include "grips/grip_edit.h"
#include "grips/grips.h"
#include "input/CZrCoreInput.h"
#include "input/InputState.h"
#include "notices/following.h"
#include "regeneration/regenerate.h"
#include "regeneration/ZrScandr.h"
#include "registry/command_flags.h"
#include "registry/ZrEdCommand.h"
#include "requests/CZrMenuData.h"
#include "requests/DocumentInput.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "requests/read_status.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "selected/document_selections.h"
#include "selection/current_selection.h"
#include "selection/pick_first.h"
#include "throat/CCmdThroat.h"
#include "throat/Command.h"
#include "throat/command_processors.h"
#include "throat/command_state.h"
#include "throat/CommandLoop.h"
#include "throat/CommandProcessor.h"
#include "throat/lisp_requests.h"
#include "throat/list_evaluator.h"
#include "throat/machine.h"
#include "throat/message_loop.h"
#include "throat/private/wizard.h"
#include "throat/program_commands.h"
#include "throat/running_commands.h"
#include "throat/script_stack.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"
#include "window/wheel_zoom.h"
#include "window/ZrApViewImp.h"

namespace
{

ZrApDocImpManager* manager()
{
    return ZrApDocImpManager::zrDocMgrObj();
}

// A lone prefix counts as Enter: "_" repeats the last command, while "_." is looked up as a name.
bool isRepeatRequest(std::wstring_view typed)
{
    return typed.empty() || typed == L"_" || typed == L".";
}

bool isUndoCommand(const ZrEdCommand* command)
{
    const std::wstring_view name(command->globalName());
    return name == L"UNDO" || name == L"U" || name == L"REDO" || name == L"MREDO";
}

ZrString withoutPrefixes(ZrString name)
{
    return name.trimLeft(L"'._"); // these are for the search
}

// What reads names for a loop. It ends with the throat, on whose records it works.
CZrCoreInput& inputOf(CommandProcessor& processor)
{
    std::shared_ptr<CZrCoreInput>& input = processor.coreInput();
    if (!input)
        input = std::make_shared<CZrCoreInput>();
    return *input;
}

} // namespace

// One loop of a document. It never waits for another document: it returns, and its caller enters it again
// with the mode that it left.
class MainLoop
{
public:
    // The document must have its DocumentCommands and the processor its throat, as both are used
    // unchecked; the registration at the end of the file sees to these two. m_pass refers into the
    // processor and so outlives this object.
    MainLoop(CommandProcessor& processor, bool returnWhenQuiescent, MainCmdLoopMode& mode)
        : m_processor(processor), m_pass(processor.pass()), m_returnWhenQuiescent(returnWhenQuiescent),
          m_mode(mode), m_document(manager()->curDocumentImp()), m_commands(*documentCommands())
    {
        m_watcher.setDocToWatch(m_document, true);
    }

    void run()
    {
        try {
            for (Step step = resume(); step != Step::Leave;)
                step = take(step);
        } catch (const std::bad_alloc&) { // between two steps of a command, whose end won't come
            // Only a lock that is still held on a living document may be given back. The exception
            // then goes on to the caller.
            if (m_holdsLock && !m_watcher.isDestroyed())
                manager()->unlockCurDocument();
            throw;
        }
    }

private:
    enum class Step { BeginPass, Prompt, Read, TakeInput, TakeNoInput, RunName, EndCommand, Leave };

    CommandProcessor& m_processor;
    LoopPass& m_pass;
    const bool m_returnWhenQuiescent;
    MainCmdLoopMode& m_mode;
    ZrApDocImpDocument* const m_document;
    DocumentCommands& m_commands;
    DestroyedDocWatcher m_watcher;
    bool m_holdsLock = false; // of the document, for a command

    Step resume()
    {
        // The mode is used up here. A step that leaves without leaveWith therefore hands
        // LoopStarts back, and the next entry begins afresh. Modes without a case, such as
        // LoopWaits or LoopWantsSession, end the run at once.
        switch (std::exchange(m_mode, LoopStarts)) {
        case LoopStarts: beginLoop(); return Step::BeginPass;
        case LoopHasInput: return Step::TakeInput;
        case LoopHasNoInput: return Step::TakeNoInput;
        case LoopSessionEnded: m_processor.setRunSessionWhenQuiescent(false); return Step::Read;
        case LoopCommandRan: return Step::EndCommand;
        case LoopReadsNext: return Step::Read;
        default: return Step::Leave;
        }
    }

    Step take(Step step)
    {
        switch (step) {
        case Step::BeginPass: return beginPass();
        case Step::Prompt: return prompt();
        case Step::Read: return read();
        case Step::TakeInput: return takeInput();
        case Step::TakeNoInput: return takeNoInput();
        case Step::RunName: return runName();
        case Step::EndCommand: return endCommand();
        case Step::Leave: break;
        }
        return Step::Leave;
    }

    CCmdThroat& throat() const { return *m_processor.cmdThroat(); }
    CommandStack& stack() const { return m_processor.commandStack(); }

    Step leaveWith(MainCmdLoopMode mode)
    {
        m_mode = mode;
        return Step::Leave;
    }

    // To be asked after whatever may pump messages, before the document or its commands are
    // touched again.
    bool hasToUnwind() { return fiberlessUnwind(m_watcher, m_document); }

    void beginLoop()
    {
        const bool nested = m_processor.nextCommandProcessor();
        m_pass = {};
        m_processor.setRunSessionWhenQuiescent(false);
        m_processor.setHasStuff(1);
        // In a nested loop this keeps beginPass from showing the picked objects.
        m_processor.setAutodrw(nested || throat().IsCmdThroatRecursing());
    }

    // The step of the last command ends here, not with the command: what it left to be drawn belongs to it.
    Step beginPass()
    {
        CZrScriptControlStack* scripts = throat().scriptControl();
        scripts->prescript();
        scriptbrk();
        dragoff(true);
        if (!m_processor.autodrw())
            pickedFirst().show();
        // Looks at the flags of the command that has just ended, so it has to come before m_pass
        // is cleared.
        if (!(m_pass.flags & CommandFlag::NoUndoGroup))
            curDocUndoController()->commandScanEnd(true);

        m_pass = {};
        m_processor.setFromKeyboard(0);
        curDocUndoController()->setUndoOrRedoInProgress(false);
        curDocUndoController()->goOnWithProgram();
        // A repeated command or a script doesn't wait for the user, so a cancel is looked for
        // here, with messages let through.
        const bool goesOnByItself =
            m_commands.multiple == MultipleCommand::Repeats || scripts->isScriptActive();
        if (goesOnByItself && !m_processor.runSessionWhenQuiescent())
            throat().qusrbrkWithMsgPump();
        return Step::Prompt;
    }

    Step prompt()
    {
        // A one-time request: the names are taken back from the processor and the flag is cleared
        // in the same step.
        if (std::exchange(m_commands.restoreNames, false)) {
            m_commands.previousName = m_processor.previousCommand();
            m_commands.pendingName = m_processor.nextCommand();
        }
        throat().tellMenuMacroEnded(false); // it may go on behind its last command
        if (!throat().bag()->pending())
            commonResetCommandInProgress(GetDocGlobals(), GetRegenGlobals(), &throat());

        // The command to be repeated is still to be named. A valid name runs at once; otherwise
        // nvalid is cleared, the repetition is off and the normal prompt follows.
        if (m_commands.multiple == MultipleCommand::WaitsForName) {
            inputOf(m_processor).getdat(0, nullptr);
            if (hasToUnwind())
                return Step::Leave;
            if (!std::exchange(nvalid, short{0}))
                return Step::RunName;
            m_commands.multiple = MultipleCommand::Off; // the user names none
        }
        if (m_commands.multiple == MultipleCommand::Repeats && m_pass.lookup != LookupResult::LispQueued) {
            // An empty buffer looks like Enter to runName, which then takes previousName again.
            set_tbfr_empty();
            nvalid = 0;
            return Step::RunName;
        }
        modelupd(0);
        // The queued expression is read next, without a prompt or a notice that a command has
        // ended.
        if (m_pass.lookup == LookupResult::LispQueued)
            return Step::Read;

        tellCommandHasEnded();
        doRegenIfNeeded();
        if (throat().bag()->hasCommands() && throat().bag()->echo() == BCEcho::None) {
            aprint(L"\n");
            m_commands.promptShown = false;
        }
        promptForCommand();
        return m_processor.runSessionWhenQuiescent() ? runSession() : Step::Read;
    }

    // Something waits to be done outside all documents.
    Step runSession()
    {
        // The session can only run in the application context. The caller is asked for it and
        // comes back with LoopSessionEnded, which clears the flag and goes on to read.
        if (!manager()->isApplicationContext())
            return leaveWith(LoopWantsSession);
        runMessageLoop();
        if (hasToUnwind())
            return Step::Leave;
        m_processor.setRunSessionWhenQuiescent(false);
        return Step::Read;
    }

    Step read()
    {
        m_pass = {};
        // Noted before reading, so that takeInput can tell whether the script ran out while the
        // name was read.
        m_pass.scriptWasActive = throat().scriptControl()->isScriptActive();
        m_processor.setFromKeyboard(0);
        // A program that ran a command gets control back here, once its list is used up or the
        // next item is a callback.
        if (stack().subroutineTransitionState() == SubroutineTransitionState::Ended && isProgramDone())
            return Step::Leave;
        // A wizard's command takes the place of typed input. If its module can't be loaded, the
        // user is told and normal reading goes on.
        if (HasWizardAction() && prepareWizard())
            return Step::TakeInput;
        if (returnForDocSwitchPending())
            return Step::Leave;
        // Nothing is running, and the caller would rather wait for input itself than have this
        // loop block.
        if (m_returnWhenQuiescent && !manager()->isApplicationContext() && throat().IsCmdThroatQuiescent())
            return leaveWith(LoopWaits);

        const bool read = getCommandNameOrGripSelectionInput(m_returnWhenQuiescent);
        // Reading may have closed the document, and then neither step for its input may follow.
        if (m_watcher.isDestroyed())
            return Step::Leave;
        return read ? Step::TakeInput : Step::TakeNoInput;
    }

    // A program that runs a command has given all of its answers.
    bool isProgramDone() const
    {
        const resbuf* const answer = stack().currentZrxCmdListItem();
        return !answer || answer->restype == ItemType::Callback;
    }

    static bool prepareWizard()
    {
        const WizardAction action = takeWizardAction();
        const FindCommandParams wanted(action.command, false);
        // The module is loaded only if the command isn't known yet.
        if (!findCommand(wanted) && !Command::LoadApp(action.module)) {
            alert(ZrString::format(rcCoreMsg(Message::ModuleCantBeLoaded), action.module));
            return false;
        }
        setTypedText(action.command);
        nvalid = 0;
        return true;
    }

    Step takeInput()
    {
        if (m_pass.scriptWasActive && !throat().scriptControl()->isScriptActive())
            uscan(false, nullptr);
        if (cancel()) {
            forgetPicked();
            // Sends runName back to the prompt; what the buffer holds is not run.
            nvalid = 1;
        } else if (tbfr[0] == L'\n' && activity().userAnswers()) {
            // A line feed in front means that no name came, perhaps a click. If takePick deals
            // with it, a new pass begins; if not, the buffer is looked at again, since it may have
            // changed meanwhile.
            const bool handled = takePick();
            if (hasToUnwind())
                return Step::Leave;
            if (handled)
                return Step::BeginPass;
            nvalid = tbfr[0] == L'\n'; // else a name was typed in place of the window's corner
        }
        return Step::RunName;
    }

    void forgetPicked()
    {
        if (!activity().userAnswers() || !hasPickedFirst())
            return;
        cancel_msg();
        pickedFirst().cancel();
    }

    bool takePick()
    {
        const upacket& packet = inputOf(m_processor).packet();
        // A click on a grip is dealt with unless it begins an edit. Then the answer is false, and
        // takeInput goes on with what the buffer holds by now.
        if (const GripClick click = clickGrip(packet); click != GripClick::Beside)
            return click != GripClick::BeginsEdit;
        // Either variable is enough: objects can also be picked just to show their grips.
        const bool picksObjects = pickFirstOn() || getSysVarInt(L"GRIPS");
        return picksObjects && pickedFirst().pick(inputOf(m_processor).packet());
    }

    Step takeNoInput()
    {
        // Not every reading without input ends the loop. One that ended with UDStatus::Text but
        // left something in the buffer gets as far as runName, past the handling of cancel and
        // picks.
        const bool ended = stack().subroutineTransitionState() == SubroutineTransitionState::Ended;
        if (ended || nonInteractiveAndEmptyTbfrOrFiberlessDocSwitchPending(&throat(), m_returnWhenQuiescent))
            return Step::Leave;
        return Step::RunName;
    }

    // ---- The name in tbfr

    Step runName()
    {
        if (ZrEdImpInputPointManager* points = m_document->inputPointManagerImp())
            points->endQuiescentState();
        hideGrips();
        // Stays set until a prompt finds nothing pending and commonResetCommandInProgress clears
        // it.
        GetDocGlobals()->setCommandInProgress(1);
        m_pass.lookup = LookupResult::Nothing;
        const bool isEmpty = tbfr_eq_tbfnd();
        // Empty input that may not repeat anything is treated as invalid: the user just gets the
        // prompt again.
        if (!nvalid && isEmpty && !mayRepeat())
            nvalid = 1;
        if (nvalid) {
            nvalid = 0;
            return Step::Prompt;
        }
        const bool repeats = isRepeatRequest(tbfr);
        const ZrString text = repeats ? takeRepeatedName() : ZrString(tbfr);
        return resolve(text, repeats);
    }

    // For a user NOCOMMANDREPEAT decides. Empty input from a program is refused if the previous
    // command is still on the stack, or it would start inside itself.
    bool mayRepeat() const
    {
        if (activity().userAnswers())
            return getSysVarInt(L"NOCOMMANDREPEAT") == 0;
        const DocumentInput* input = documentInput();
        const bool byProgram = input && input->sources & InputSource::Program;
        return !byProgram || stack().findCommandName(m_commands.previousName, false) < 0;
    }

    ZrString takeRepeatedName()
    {
        m_processor.setFromKeyboard(0);
        const bool multiple = m_commands.multiple == MultipleCommand::Repeats;
        const ZrString shown = withoutPrefixes(m_commands.previousName);
        if (muttering())
            aprintf(multiple ? L"\n%s\n" : L"%s\n", shown);
        // Neither a multiple command nor a retry after an error counts as repeated. The error was
        // noted by endCommand.
        m_commands.repeated = !multiple && m_processor.lastCommandInError() == 0;
        // The name goes back with its prefixes, which the search needs; only the echo leaves them
        // out.
        return m_commands.previousName;
    }

    Step resolve(ZrString text, bool repeats)
    {
        ZrString group, name;
        bool handled = false;
        // takeRepeatedName has just set this for a repetition; for a typed name it must not linger
        // from an earlier one.
        m_commands.repeated = repeats && m_commands.repeated;
        m_pass.lookup =
            getCmdIndexFromCommandNameInTbfr(text, m_pass.command, group, name, handled, false, repeats);
        inputOf(m_processor).setInput(name);
        // prompt sees the lookup result and goes straight on to read.
        if (m_pass.lookup == LookupResult::LispQueued)
            return Step::Prompt;

        m_pass.item = stack().prepared();
        m_processor.setQuitPending(false);
        // No command was found. If the input was handled elsewhere or came quietly, the empty name
        // keeps refuse from reporting it as unknown.
        if (!m_pass.item) {
            const bool quiet = m_processor.fromKeyboard() & FromKeyboard::Quiet;
            return refuse(handled || quiet ? ZrString() : name);
        }
        m_pass.item->setGroupName(group);
        return runPrepared();
    }

    // Nothing runs. With a name the user hears that nobody knows it.
    Step refuse(const ZrString& unknownName)
    {
        m_pass.failureReported = unknownName.empty();
        m_processor.setAutodrw(1);
        if (!unknownName.empty()) {
            // Asked now, because the program's answers are skipped further down.
            const bool isOfProgram = GetDocGlobals()->programInput() == ProgramInput::Supplies;
            const Aloud refusal;
            sayShortfall(Message::UnknownCommand, unknownName); // a program may try what there is
            // Short names are the user's own, but scripts run for everybody.
            if (ZrString whole = unknownName; Command::pgpalias(whole))
                say(activity().scriptAnswers ? Message::NeedsWholeName : Message::IsShortForNone, whole);
            if (CZrDynInput* const boxes = getPointerInputManager())
                boxes->setErrorMessage(wordsOf(Message::UnknownCommand, unknownName));
            const ZrString plain = withoutPrefixes(unknownName);
            // An unknown "foo" is looked for as the function "C:FOO". If a program asked and the
            // function exists, the advice is to call it as foo; otherwise similar commands are
            // proposed.
            const bool isFunction = isOfProgram && listPrograms.hasFunction &&
                                    listPrograms.hasFunction(L"C:" + ZrString(plain).makeUpper());
            isFunction ? say(Message::CallItAsFunction, ZrString(plain).makeLower())
                       : proposeCommands(unknownName);
        }
        if (!(m_processor.fromKeyboard() & FromKeyboard::Quiet))
            beep();
        stopScripts();
        if (GetDocGlobals()->programInput() == ProgramInput::Supplies) {
            skipProgramAnswers(); // an option "S" of an unknown command would be STRETCH
            // With its answers gone the program is done, so the next read can return to it.
            stack().setSubroutineTransitionState(SubroutineTransitionState::Ended);
        }
        // Or the same name would be tried and refused again in each pass.
        m_commands.multiple = MultipleCommand::Off;
        checkUndoFileSize();
        return Step::BeginPass;
    }

    Step runPrepared()
    {
        // The preview's changes have to be taken back before the lock, so that the command finds
        // the real drawing.
        endLivePreview();
        CommandStackItem& item = *m_pass.item;
        const auto mode = Command::getLockModeFromCommandFlags(item.flags());
        // Without the lock nothing runs. The name was known, so refuse gets an empty one and
        // doesn't call it unknown.
        if (manager()->lockCurDocument(item.shownName(), mode, true, false) != Zorv::eOk) {
            item.clear();
            return refuse(ZrString());
        }
        m_holdsLock = true;
        // Takes both the prefix and a command that allows it. It must come before the flags are
        // copied to m_pass, where endCommand looks for KeepsPickFirst.
        if (item.prefix() & CommandPrefix::Transparent && item.flags() & CommandFlag::Transparent)
            item.setFlags(item.flags() | CommandFlag::KeepsPickFirst); // work goes on with what is picked
        m_pass.flags = item.flags();
        if (!(m_pass.flags & CommandFlag::NoUndoGroup))
            killIntelliTimer(); // or U would take the zooms before it too
        letFollow();
        curDocUndoController()->setUndoOrRedoInProgress(isUndoCommand(item.command()));
        uscan(true, m_commands.pendingName, item.command() ? item.globalName() : ZrString());
        if (!(m_pass.flags & CommandFlag::NotRemembered))
            Command::savecmd();

        // Goes to EndCommand and not to refuse, because the lock is held by now and has to be
        // given back.
        if (!stack().verifyCommandNestedDepth()) {
            item.clear();
            return Step::EndCommand;
        }
        // The caller runs the command in the application context, with the document still locked.
        // It enters again with LoopCommandRan, which leads straight to endCommand for the
        // unlocking.
        if (m_pass.flags & CommandFlag::ApplicationContext && !manager()->isApplicationContext())
            return leaveWith(LoopWantsApplicationRun);

        // Compared after the run: if the count is 7 before and 7 after, the command has asked for
        // nothing.
        const unsigned reads = m_commands.reads;
        m_commands.firstNew = curDwg->handseed();
        const auto placeBefore = // of a command inside which this one runs
            std::exchange(m_commands.placeBefore, inWorld(lastPoint()));
        const int result = runTheCommand();
        // Comes first after the run: the command may have closed its own document, and nothing of
        // it may be touched then.
        if (m_watcher.isDestroyed())
            return Step::Leave;
        m_commands.placeBefore = placeBefore;
        if (m_commands.multiple == MultipleCommand::Repeats && m_commands.reads == reads)
            m_commands.multiple = MultipleCommand::Off; // it asks nothing: nobody could end the repetition
        m_pass.result = result;
        m_holdsLock = result != RunResult::Quit; // then it is unlocked already
        return result == RunResult::Quit ? Step::Leave : Step::EndCommand;
    }

    Step endCommand()
    {
        constexpr unsigned PickFirstFlags = CommandFlag::UsesPickFirst | CommandFlag::KeepsPickFirst;
        bool areKept = false;
        zredGetKeepPickfirstSelectionSet(areKept);
        // Clears the picked objects only if the command uses them and doesn't keep them. With both
        // flags set the comparison fails and they stay, as they do when a program has asked to
        // keep them.
        if ((m_pass.flags & PickFirstFlags) == CommandFlag::UsesPickFirst && !areKept)
            pickedFirst().clear();
        restoreKeptPicked();
        const bool needsPicture = !(m_pass.flags & CommandFlag::NeedsNoPicture);
        runWithinMemory([&] { needsPicture ? synchZorvDisplay(true) : showUnlessTypedAhead(true); });
        // Whatever nvalid still holds counts as the command's error; it is cleared so that the
        // next name isn't taken for invalid.
        m_processor.setLastCommandInError(nvalid);
        nvalid = 0;
        // Cleared before the call, so that an exception from the unlocking doesn't make run()
        // unlock a second time.
        m_holdsLock = false;
        manager()->unlockCurDocument();
        checkUndoFileSize();
        return Step::BeginPass;
    }
};

// ---- Steps that others need too

bool fiberlessUnwind(DestroyedDocWatcher& watcher, ZrApDocument* document)
{
    // The document is only compared, never used, so the pointer may belong to one that is already
    // gone.
    return watcher.isDestroyed() || manager()->curDocument() != document || returnForDocSwitchPending();
}

bool nonInteractiveAndEmptyTbfrOrFiberlessDocSwitchPending(CCmdThroat* throat, bool returnWhenQuiescent)
{
    // Says whether a caller should give up for want of input. A pending switch, or a current
    // document other than the throat's, is always a reason.
    if (returnForDocSwitchPending() || manager()->curDocument() != throat->GetZrDocument())
        return true;
    // The caller waits for the user and the editor is ready, so an empty line is input too: Enter
    // or a click.
    if (returnWhenQuiescent && throat->editorReady())
        return false;
    // Otherwise an empty buffer or a lone line feed is nothing to go on with, unless a menu is
    // running that may still supply more.
    return !throat->menuData().isRunning() && (tbfr_eq_tbfnd() || ZrString(tbfr) == L"\n");
}

// Reads a name, or a click at the prompt, and answers true only if takeInput should look at it.
// The packet is shared with other readings, so its control bits are borrowed and then put back.
bool getCommandNameOrGripSelectionInput(bool returnWhenQuiescent)
{
    constexpr unsigned AtCommandPrompt = InputControl::HasExtended | InputControl::PickIsInput |
                                         InputControl::Field | InputControl::QuietCancel;
    CommandProcessor* processor = GetCommandProcessor();
    CCmdThroat* throat = GetActiveCmdThroat();
    if (!processor || !throat)
        return false;
    CZrCoreInput* const input = &inputOf(*processor);

    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(throat->GetZrDocument(), true);
    upacket& packet = input->packet();
    const unsigned control = std::exchange(packet.controlBits, AtCommandPrompt);
    const unsigned extended = std::exchange(packet.extendedBits, 0);
    int result = 0;
    {
        // Holds for the reading alone, hence the block.
        const CalledFromMainCmdLoopSetter readsName(1);
        showHandles();
        result = input->egetdat(&packet);
    }
    // The packet ends with the throat, so after a closed document not even its bits are put back.
    if (watcher.isDestroyed())
        return false;
    processor->setHasStuff(result);
    // Below zero the suspended menu item isn't touched; zero resumes it with false, more with
    // true.
    if (result >= 0)
        input->ResumeSuspendedMenuItem(result > 0);
    packet.controlBits = control;
    packet.extendedBits = extended;
    return !nonInteractiveAndEmptyTbfrOrFiberlessDocSwitchPending(throat, returnWhenQuiescent) &&
           result != UDStatus::Text;
}

void commonResetCommandInProgress(ZrDocGlobals* document, ZrRegenGlobals*, CCmdThroat*)
{
    // Cleared first, so that the test for quiescence no longer finds a command in progress.
    document->setCommandInProgress(0);
    Command::testForQuiescence();
}

void Command::testForQuiescence()
{
    const CCmdThroat* throat = GetActiveCmdThroat();
    if (!throat || !throat->IsCmdThroatQuiescent())
        return;
    // The counterpart of endQuiescentState in runName. A document without an input point manager
    // has nobody to tell.
    if (ZrEdImpInputPointManager* points = throat->GetZrDocument()->inputPointManagerImp())
        points->beginQuiescentState();
}

bool pickFirstOn()
{
    return getSysVarInt(L"PICKFIRST") != 0;
}

// Gets a document ready before its loop first runs; -1 means that it has no DocumentCommands to
// work with.
static int beginLoop()
{
    DocumentCommands* commands = documentCommands();
    if (!commands)
        return -1;
    if (commands->previousName.empty())
        commands->previousName = L"_HELP";    // Enter at the first prompt
    GetDocGlobals()->part<CZrPointerInput>(); // follows what is asked from now on, also without boxes
    GetDocGlobals()->ResetLastAutoSaveMSecs();
    return 0;
}

// Hands the loop to its callers through commandLoop while statics are initialized. The order has
// to match the members there.
[[maybe_unused]] static const bool isTheLoop = [] {
    commandLoop = {beginLoop,
                   [](CommandProcessor& processor, bool returnWhenQuiescent, MainCmdLoopMode& mode) {
                       // The constructor and the steps use both without asking. If either is
                       // missing, the call returns and the mode stays as it was.
                       if (documentCommands() && processor.cmdThroat())
                           MainLoop(processor, returnWhenQuiescent, mode).run();
                   },
                   getCommandNameOrGripSelectionInput,
                   runTheCommand,
                   [] { pickedFirst().clear(); },
                   xparent,
                   promptForCommand};
    return true;
}();
