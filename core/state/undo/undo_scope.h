// What holds for the history of a document as long as a scope.
#pragma once

#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"

// No command and no list program runs: who changes something makes a step of it.
bool isBetweenSteps();

// A step of UNDO.
class UndoScope
{
public:
    explicit UndoScope(const wchar_t* name) { uscan(true, name); }
    ~UndoScope() { uscan(false, nullptr); }
    UndoScope(const UndoScope&) = delete;
    UndoScope& operator=(const UndoScope&) = delete;
};

// Changes are recorded, or not at all, whatever the user has set UNDO to.
template <void (ZrDbImpUndoController::*begin)(), void (ZrDbImpUndoController::*end)()> class RecordingScope
{
public:
    RecordingScope() : m_history(curDocUndoController())
    {
        if (m_history)
            (m_history->*begin)();
    }
    ~RecordingScope()
    {
        if (m_history)
            (m_history->*end)();
    }
    RecordingScope(const RecordingScope&) = delete;
    RecordingScope& operator=(const RecordingScope&) = delete;

private:
    ZrDocUndoController* const m_history;
};
using CUndoForcer =
    RecordingScope<&ZrDbImpUndoController::setForcedOn, &ZrDbImpUndoController::clearForcedOn>;
using WithoutUndo =
    RecordingScope<&ZrDbImpUndoController::setForcedOff, &ZrDbImpUndoController::clearForcedOff>;

// What a command has done so far, option by option: its own Undo takes them back one after another.
class UndoSteps
{
public:
    void begin()
    {
        if (ZrDocUndoController* const history = curDocUndoController())
            history->writeBoundary(UndoBoundary::SubCommand, nullptr);
        ++m_count;
    }
    bool takeBack() // false: there is none
    {
        if (m_count == 0 || undoSubCommand() != 0)
            return false;
        --m_count;
        return true;
    }
    void takeAllBack()
    {
        if (m_count > 0)
            undoSubCommand(m_count);
        m_count = 0;
    }

private:
    int m_count = 0;
};
