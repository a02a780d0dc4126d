// A change of many objects, which Escape ends: then all is as it was before, and the user reads so. Its loops
// ask zr::isStopped() for each object, and leave the rest.
#pragma once

#include "base/forward.h"
#include "pal/stopping.h"

class LongChange
{
public:
    enum class Of { Drawing, Nothing }; // who only reads leaves REDO what was undone
    explicit LongChange(Of what = Of::Drawing);
    ~LongChange();
    LongChange(const LongChange&) = delete;
    LongChange& operator=(const LongChange&) = delete;

private:
    zr::Stoppable m_work;
    const bool m_isWhole;                         // no part of a longer one, and of an open drawing
    ZrDbTransactionManager* const m_transactions; // null: nothing to take back
};
