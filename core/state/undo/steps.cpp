// Where a step of UNDO begins and ends, and what it is called. Nothing is written when a command starts: its
// first record, or its end, writes the border too.
#include <utility>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_files.h"
#include "database/ZrDbTransactionManager.h"
#include "documents/DocumentActivity.h"
#include "undo/message_names.h"
#include "undo/private/control_records.h"
#include "undo/private/undo_state.h"
#include "undo/undo_scope.h"
#include "undo/undo_services.h"

bool ZrDocUndoController::isOffForCommands() const
{
    return !m_control || !isRecording();
}

// Who looks around after U still wants to REDO.
bool ZrDocUndoController::isKeptForRedo() const
{
    // True only while the redo file still has something to bring back and no walk is running.
    return isRecording() && !undoOrRedoInProgress() && !redoFileAtEof();
}

// By the wheel, within another command, it isn't even worth an empty step.
void ZrDocUndoController::leaveOutIfLooking(const wchar_t* name, const ZrString& command)
{
    const bool isGesture = command.empty() && name && (isZoomCommand({}, name) || isPanCommand({}, name));
    if (m->isLeftOut || !isGesture || !isKeptForRedo())
        return;
    // Remembers that recording was turned off here, so that commandScanEnd or commandScanAbort
    // turns it on again once, and only then.
    m->isLeftOut = true;
    setForcedOff();
}

// A group opens by itself only where none is open or the open one is about to close. At level 1
// without a pending close, a macro's next command joins the group that is there.
bool ZrDocUndoController::beginsGroup() const
{
    return m_auto && (m_groupLevel <= 0 || m->groupClosePending) && undoServices().macroRuns(*m->document);
}

// Only notes what is to be written; startWrite does it with the first record. True if a step was
// opened, false within another step or while commands aren't recorded.
bool ZrDocUndoController::commandScanStart(const wchar_t* name, const ZrString& command)
{
    leaveOutIfLooking(name, command);
    const UndoServices& services = undoServices();
    // Comes before the command is named below, so that the step gets the macro's name and not that
    // of its first command.
    if (services.listProgramRuns(*m->document) && !m->program)
        lispMacroStarting();
    if (isWithinStep() || isOffForCommands())
        return false;

    m->scanStarted = true;
    m->isForgotten = false;
    m->leavesSheet = false;
    // endCurrentGroup left -1 behind. The group's end is written now, before the border of this
    // step.
    if (m_groupLevel == -1)
        m->groupClosePending = true;
    if (!m->program)
        m->autoGroupPending = beginsGroup();

    if (m->naming == StepNaming::None) {
        m->naming = StepNaming::Command;
        m->name = name;
        m->command = command;
    }
    m->scanClosed = false;
    if (m_redoCheckPending && !m_keepsRedo)
        smartCheckAndResetRedoFile();
    holdRedo();
    return true;
}

// Who found nothing to do has at most touched objects, and remembers an answer.
void ZrDocUndoController::dropIfUnchanged()
{
    // Walks back over records without effect. If the first other record is the step's own border,
    // the step has changed nothing and is cut off. An open transaction, a running walk or a group
    // just begun by itself forbids this.
    constexpr int automatic = 1; // its beginning may stand right before the step
    if (m->scanStarted || undoOrRedoInProgress() || m_groupLevel == automatic ||
        m->document->transactionManager()->numActiveTransactions())
        return;
    const bool isCommand = m->naming == StepNaming::Command && !m->command.empty() && m->command != L"SETVAR";
    long long border = -1;
    {
        // The block must end before the cut: the destructor of records seeks to the old position,
        // which would lie behind the new end.
        ControlRecords records(m_undoFile);
        while (records.previousAny() && (records.isWithoutEffect() || (isCommand && records.isAnswer()))) {
        }
        if (records.has(UndoControl::CommandBoundary))
            border = records.position();
    }
    if (border < 0)
        return;
    // The names written just before this step go back to memory too. With writtenFrom at 200 and
    // the border at 260, the file is cut at 200.
    if (!m->written.empty()) {
        border = m->writtenFrom;
        m->unwritten = std::exchange(m->written, {});
    }
    m_undoFile->truncate(border);
    m_undoFile->seek(border);
    // The border is owed again, so commandScanEnd finds an empty step.
    m->scanStarted = true;
    m->marks.isCutTo(border);
    followUndo();
}

// The order matters: a step left out has to return first, a pending group end is settled next, and
// only then is it known whether the open step is empty. An empty one stays out of the file while
// REDO has something left; otherwise it is written with border and name.
void ZrDocUndoController::commandScanEnd(bool keepRedo)
{
    if (std::exchange(m->isLeftOut, false)) {
        clearForcedOff();
        return;
    }
    if (keepRedo && undoOrRedoInProgress() && m_endOfCommand >= 0)
        checkForUndoDataOverWrite(false, false);
    const UndoServices& services = undoServices();
    if (isWithinStep() || !isRecording())
        return;
    if (!activity().scriptAnswers &&
        ((m_groupLevel == 1 && !services.menuWaits(*m->document)) || m_groupLevel == -1)) {
        // Only noted here. The level stays other than 0 because writePendingControls writes no
        // GroupEnd at level 0.
        m->groupClosePending = true;
        m_groupLevel = 1;
    }
    if (m->scanClosed) {
        if (m->groupClosePending)
            startWrite(true); // behind a script that has stopped, U comes next
        return;
    }
    if (keepRedo)
        m_redoCheckPending = false;
    dropIfUnchanged();
    if ((isStepEmpty() || m->isForgotten) && !undoOrRedoInProgress() && !redoFileAtEof()) {
        if (!m->isForgotten)
            m->unwritten.push_back(stepName()); // who only measures after U still wants to REDO
        commandScanAbort();
        return;
    }

    if (isStepEmpty() && !m->program)
        m->autoGroupPending = beginsGroup(); // SCRIPT is one step with what it has started
    // Writes the border if no record has done so yet. The name follows the step's records, so
    // whoever reads backward meets it before them.
    startWrite(true);
    if (!undoOrRedoInProgress())
        writeName(stepName());
    settleRedo();
    if (undoOrRedoInProgress())
        syncLogicalLength(); // what REDO has written is no change: the next one goes on
    m->scanClosed = true;
    m_redoCheckPending = true;
    m->naming = StepNaming::None;
    notifyUndoRedoStackChanged();
}

bool ZrDocUndoController::commandScanAbort()
{
    if (std::exchange(m->isLeftOut, false))
        clearForcedOff();
    forgetOpenStep();
    m->scanClosed = true;
    m->naming = StepNaming::None;
    return true;
}

// The border goes out with the first record, so as long as it is owed the step has none.
bool ZrDocUndoController::isStepEmpty() const
{
    return m->scanStarted;
}

// The command may still go on. Records that it writes later get no border of their own, unless a
// list program runs: startWrite then begins a new step.
void ZrDocUndoController::forgetOpenStep()
{
    settleRedo();
    m->autoGroupPending = false;
    m->scanStarted = false;
    m->isForgotten = true;
    m->name.clear();
    m->command.clear();
}

// An empty name gets no tag, so writeName can still tell that there is nothing to write.
ZrString ZrDocUndoController::stepName() const
{
    const ZrString name = m->naming == StepNaming::Macro ? rcCoreMsg(Message::MacroStep) : m->name;
    return name.empty() ? name : name + tagOf(m->command, m->name);
}

void ZrDocUndoController::showsOtherSheet()
{
    // Counts only if the step has recorded nothing before the switch.
    if (isStepEmpty())
        m->leavesSheet = true;
}

void ZrDocUndoController::hasShownSheet()
{
    if (m->leavesSheet && m_keepsRedo)
        m->redoKeptFrom = m_undoFile->tell();
}

void ZrDocUndoController::writeName(const ZrString& name)
{
    // takeTag shortens the copy, so it has to run before the comparison; the left side of && sees
    // to that.
    ZrString plain = name;
    if (!name.empty())
        writeCommandName(name, takeTag(plain) != StepRun::None && plain != name);
}

bool ZrDocUndoController::moreOrLessIdle() const
{
    return m->scanClosed;
}

bool ZrDocUndoController::isInProgramStep() const
{
    return undoServices().listProgramRuns(*m->document);
}

bool isBetweenSteps()
{
    const ZrDocGlobals* const document = GetDocGlobals();
    const ZrDocUndoController* const history = curDocUndoController();
    return document && !document->commandInProgress() && !(history && history->isInProgramStep());
}

// --- Records ---

long long ZrDocUndoController::startWrite(bool force)
{
    // writesControls keeps a call made while the controls are being written from starting them
    // again. During a walk no borders are added.
    if (!m->writesControls && isRecording() && !undoOrRedoInProgress() && !m_writesToRedo) {
        m->writesControls = true;
        if (std::exchange(m->isForgotten, false) && isInProgramStep())
            m->scanStarted = true; // what a program does after UNDO is a step of its own
        writePendingControls();
        m->writesControls = false;
    }
    ++m->sequenceNumber;
    return ZrDbImpUndoController::startWrite(force);
}

// The old group ends before a new one begins, and the border comes last, so that the step lies
// within the new group. Each flag is cleared before its record is written, so none is written
// twice.
void ZrDocUndoController::writePendingControls()
{
    if (std::exchange(m->groupClosePending, false)) {
        if (m_groupLevel)
            writeControl(UndoControl::GroupEnd);
        m_groupLevel = 0;
    }
    if (std::exchange(m->autoGroupPending, false)) {
        writeControl(UndoControl::GroupBegin);
        writeOffset(-1);
        m_groupLevel = 1;
    }
    if (std::exchange(m->scanStarted, false)) {
        constexpr int newestOnly = 1;
        const bool isInProgram = m->program && m->program->from != ProgramStep::nowhere;
        // Only the newest step is kept, so older ones go before it begins. Within a program they
        // stay, as joinSteps needs its earlier steps.
        if (m_control == newestOnly && m_undoFile && !isInProgram)
            m_undoFile->truncate(0);
        writeUnwritten();
        // Noted right before the border, as joinSteps looks for a record at exactly this position.
        noteStartOfProgram(m_undoFile ? m_undoFile->tell() : 0);
        writeControl(UndoControl::CommandBoundary);
    }
}

// What comes now stands behind them.
void ZrDocUndoController::writeUnwritten()
{
    // Kept with their position, so that dropIfUnchanged can take them out of the file again.
    m->written = std::exchange(m->unwritten, {});
    m->writtenFrom = m_undoFile ? m_undoFile->tell() : 0;
    for (const ZrString& name : m->written) {
        writeControl(UndoControl::CommandBoundary);
        writeName(name);
    }
}

// --- List programs ---

// One step, whatever commands it runs.
bool ZrDocUndoController::isWithinStep() const
{
    return !m->program && undoServices().moduleCommandRuns(*m->document);
}

void ZrDocUndoController::beginProgram()
{
    if (isWithinStep())
        return;
    // The outer name is put aside and the naming reset, so that each command of the program names
    // its own step. endProgram puts it back.
    m->program = {
        .unwritten = m->unwritten.size(), .naming = m->naming, .name = m->name, .command = m->command};
    m->naming = StepNaming::None;
}

void ZrDocUndoController::noteStartOfProgram(long long from)
{
    // Only the first border counts; later steps of the program leave its start alone.
    if (!m->program || m->program->from != ProgramStep::nowhere)
        return;
    m->program->from = from;
    m->program->groupLevel = std::exchange(m_groupLevel, short(0));
}

// They stand within its step, and end none of the user's.
void ZrDocUndoController::beginGroupsOfProgram()
{
    if (!m->program || m->program->from != ProgramStep::nowhere)
        return;
    // Without this, writePendingControls would write a border and take its place as the start. The
    // start has to lie before the group that the program is about to open.
    m->scanStarted = false;
    writePendingControls();
    writeUnwritten();
    noteStartOfProgram(m_undoFile ? m_undoFile->tell() : 0);
}

// It may take back more than it has done.
void ZrDocUndoController::followUndoOfProgram()
{
    if (!m->program || !m_undoFile || m_undoFile->tell() > m->program->from)
        return;
    // The program has no start any more, so its next border sets a new one. The old place is kept
    // for followRedoOfProgram.
    m->program->undone = std::exchange(m->program->from, ProgramStep::nowhere);
    unsigned short border = 0;
    // The nearest group border behind tells where the program now stands: a beginning means still
    // inside the outer group, an end or none means outside.
    const bool isInGroup =
        findFlagBackward(m_undoFile, UndoControl::GroupBegin | UndoControl::GroupEnd, border) >= 0 &&
        (border & UndoControl::GroupBegin);
    m_groupLevel = isInGroup ? m->program->groupLevel : short(0);
}

void ZrDocUndoController::followRedoOfProgram()
{
    if (m->program && m->program->undone != ProgramStep::nowhere && m_undoFile->tell() > m->program->undone)
        noteStartOfProgram(m->program->undone);
}

// What it writes between its commands, and at its end, ends REDO only where it changes objects.
void ZrDocUndoController::goOnWithProgram()
{
    if (m->program)
        holdRedo();
}

void ZrDocUndoController::endProgram()
{
    if (!m->program)
        return;
    const ProgramStep program = *std::exchange(m->program, std::nullopt);
    m->naming = program.naming;
    m->name = program.name;
    m->command = program.command;
    // Drops the names that the program's commands added: with 2 before it and 5 now, 2 remain.
    // There may also be fewer than before, if it took some back.
    m->unwritten.resize(std::min(m->unwritten.size(), program.unwritten));
    m->scanClosed = m->isForgotten = false;
    if (program.from != ProgramStep::nowhere)
        m_groupLevel = program.groupLevel;
    // If the program wrote nothing, or joinSteps cut all of it, the border is owed again and the
    // step counts as empty.
    m->scanStarted = program.from == ProgramStep::nowhere || !joinSteps(program.from);
}

// False: they have changed nothing, and are gone.
bool ZrDocUndoController::joinSteps(long long from)
{
    constexpr int borders = UndoControl::CommandBoundary | UndoControl::CommandName |
                            UndoControl::GroupBegin | UndoControl::GroupEnd;
    bool isKept = false;
    {
        // With from at 100 and borders at 100, 140 and 180, the latter two become borders within a
        // step and the one at 100 begins it. A mark keeps the step even without changes.
        ControlRecords records(m_undoFile);
        while (records.previous() && records.position() > from) {
            isKept |= records.has(UndoControl::Mark);
            if (records.has(borders))
                records.replaceBy(UndoControl::SubcommandBoundary);
        }
        if (records.position() == from)
            records.replaceBy(UndoControl::CommandBoundary); // which may have begun a group
        isKept |= records.hasPassedChanges();
    }
    if (isKept)
        return true;
    m_undoFile->truncate(from);
    m_undoFile->seek(from);
    m->marks.isCutTo(from);
    return false;
}

// --- Names ---

void ZrDocUndoController::lispMacroStarting()
{
    // Whoever names the step first keeps it; the same test stands in the two methods below.
    if (m->naming != StepNaming::None)
        return;
    m->naming = StepNaming::Macro;
    m->name.clear();
    m->command.clear(); // or it would count as one more of the zooms or layers before it
}

void ZrDocUndoController::menuMacroStarting(const wchar_t* itemName)
{
    if (m->naming != StepNaming::None)
        return;
    m->naming = StepNaming::Menu;
    m->name = itemName ? itemName : L"<Unknown Menu Item?>";
    m->command.clear();
}

void ZrDocUndoController::bagCmdStarting(const wchar_t* commandName)
{
    if (!commandName || m->naming != StepNaming::None)
        return;
    m->naming = StepNaming::Program;
    m->name = commandName;
    m->command.clear();
}

// --- Groups ---

bool ZrDocUndoController::isGroupClosePending() const
{
    // An automatic group at level 1 counts as well, since endCurrentGroup may close it at any
    // time.
    return m->groupClosePending || m_groupLevel < 0 || (m_groupLevel == 1 && m_auto);
}

void ZrDocUndoController::endCurrentGroup()
{
    // Writes nothing: -1 asks the next start or end of a command to close the group. Groups that
    // weren't opened automatically stay open.
    if (m_groupLevel == 1 && m_auto)
        m_groupLevel = -1;
}

// --- Around the end of a command ---

void ZrDocUndoController::cmd_end_Begin()
{
    // The position before the command's end writes anything; cmd_end_End then checks what was
    // written since.
    if (m_undoFile && m_redoFile && undoOrRedoInProgress())
        m_endOfCommand = m_undoFile->tell();
}

void ZrDocUndoController::cmd_end_End()
{
    if (m_endOfCommand >= 0 && undoOrRedoInProgress())
        checkForUndoDataOverWrite(true, false);
    if (!undoOrRedoInProgress())
        syncLogicalLength();
}

void ZrDocUndoController::syncLogicalLength()
{
    m_logicalLength = m_undoFile ? m_undoFile->tell() : 0;
}
