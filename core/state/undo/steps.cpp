// Where a step of UNDO begins and ends, and what it is called. Nothing is written when a command starts: its
// first record, or its end, writes the border too.
#include <utility>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_files.h"
#include "documents/DocumentActivity.h"
#include "undo/message_names.h"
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
    return isRecording() && !undoOrRedoInProgress() && !redoFileAtEof();
}

// By the wheel, within another command, it isn't even worth an empty step.
void ZrDocUndoController::leaveOutIfLooking(const wchar_t* name, const ZrString& command)
{
    const bool isGesture = command.empty() && name && (isZoomCommand({}, name) || isPanCommand({}, name));
    if (m->isLeftOut || !isGesture || !isKeptForRedo())
        return;
    m->isLeftOut = true;
    setForcedOff();
}

bool ZrDocUndoController::commandScanStart(const wchar_t* name, const ZrString& command)
{
    leaveOutIfLooking(name, command);
    const UndoServices& services = undoServices();
    if (services.listProgramRuns(*m->document))
        lispMacroStarting();
    if (services.moduleCommandRuns(*m->document) || isOffForCommands())
        return false;

    m->scanStarted = true;
    m->isForgotten = false;
    if (m_groupLevel == -1)
        m->groupClosePending = true;
    m->autoGroupPending =
        m_auto && (m_groupLevel <= 0 || m->groupClosePending) && services.macroRuns(*m->document);

    if (m->naming == StepNaming::None) {
        m->naming = StepNaming::Command;
        m->name = name;
        m->command = command;
    }
    m->scanClosed = false;
    if (m_redoCheckPending)
        smartCheckAndResetRedoFile();
    keepRedoWhileLooking(command);
    return true;
}

void ZrDocUndoController::keepRedoWhileLooking(const ZrString& command)
{
    if (m->redoMeanwhile || !isKeptForRedo())
        return; // a command locks the drawing within its own step
    const bool isOpen = mayLeaveObjectsAlone(command);
    if (!isOpen && !leavesObjectsAlone(command))
        return;
    beginStepChanges();
    m->looksIfUnchanged = isOpen;
    m->redoMeanwhile = std::exchange(m_redoFile, nullptr);
}

// What a command has written that only shows the drawing otherwise doesn't end what can be redone.
void ZrDocUndoController::bringRedoBack()
{
    if (!m->redoMeanwhile)
        return;
    if (m->looksIfUnchanged && !hasStepLeftObjectsAlone()) {
        cfclose(std::exchange(m->redoMeanwhile, nullptr));
        return;
    }
    cfclose(m_redoFile);
    m_redoFile = std::exchange(m->redoMeanwhile, nullptr);
    syncLogicalLength();
}

void ZrDocUndoController::commandScanEnd(bool keepRedo)
{
    endStep(keepRedo);
    bringRedoBack();
}

void ZrDocUndoController::endStep(bool keepRedo)
{
    if (std::exchange(m->isLeftOut, false)) {
        clearForcedOff();
        return;
    }
    if (keepRedo && undoOrRedoInProgress() && m_endOfCommand >= 0)
        checkForUndoDataOverWrite(false, false);
    const UndoServices& services = undoServices();
    if (services.moduleCommandRuns(*m->document) || !isRecording())
        return;
    if (!activity().scriptAnswers &&
        ((m_groupLevel == 1 && !services.menuWaits(*m->document)) || m_groupLevel == -1)) {
        m->groupClosePending = true;
        m_groupLevel = 1;
    }
    if (m->scanClosed)
        return;
    if (keepRedo)
        m_redoCheckPending = false;
    if ((isStepEmpty() || m->isForgotten) && !undoOrRedoInProgress() && !redoFileAtEof()) {
        if (!m->isForgotten)
            m->unwritten.push_back(m->name); // who only measures after U still wants to REDO
        commandScanAbort();
        return;
    }

    startWrite(true);
    if (!undoOrRedoInProgress()) {
        dumbCheckAndResetRedoFile();
        writeStepName();
    }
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
    bringRedoBack();
    forgetOpenStep();
    m->scanClosed = true;
    m->naming = StepNaming::None;
    return true;
}

bool ZrDocUndoController::isStepEmpty() const
{
    return m->scanStarted;
}

void ZrDocUndoController::forgetOpenStep()
{
    m->autoGroupPending = false;
    m->scanStarted = false;
    m->isForgotten = true;
    m->name.clear();
    m->command.clear();
}

void ZrDocUndoController::writeStepName()
{
    ZrString name = m->naming == StepNaming::Macro ? rcCoreMsg(Message::MacroStep) : m->name;
    if (name.empty())
        return;
    const ZrString tag = tagOf(m->command, m->name);
    writeCommandName(name + tag, !tag.empty());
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
        m->unwritten.clear();
        constexpr int newestOnly = 1;
        if (m_control == newestOnly && m_undoFile)
            m_undoFile->truncate(0);
        writeControl(UndoControl::CommandBoundary);
    }
}

// --- Names ---

void ZrDocUndoController::lispMacroStarting()
{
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
    return m->groupClosePending || m_groupLevel < 0 || (m_groupLevel == 1 && m_auto);
}

void ZrDocUndoController::endCurrentGroup()
{
    if (m_groupLevel == 1 && m_auto)
        m_groupLevel = -1;
}

// --- Around the end of a command ---

void ZrDocUndoController::cmd_end_Begin()
{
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
