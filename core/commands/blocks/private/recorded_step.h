// A change of several parts that is taken back as a whole unless it is kept, also where the user has switched
// UNDO off.
#pragma once

#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"

class RecordedStep
{
public:
    RecordedStep() : m_history(curDocUndoController())
    {
        if (!m_history)
            return;
        m_history->setForcedOn();
        m_history->writeBoundary(UndoBoundary::SubCommand);
    }
    ~RecordedStep()
    {
        if (!m_history)
            return;
        if (!m_isKept)
            undoSubCommand();
        m_history->clearForcedOn();
    }
    RecordedStep(const RecordedStep&) = delete;
    RecordedStep& operator=(const RecordedStep&) = delete;

    void keep() { m_isKept = true; }

private:
    ZrDocUndoController* const m_history;
    bool m_isKept = false;
};
