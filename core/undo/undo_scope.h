// What holds for the history of a document as long as a scope.
#pragma once

#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"

// A step of UNDO.
class UndoScope
{
public:
    explicit UndoScope(const wchar_t* name) { uscan(true, name, nullptr); }
    ~UndoScope() { uscan(false, nullptr, nullptr); }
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
