// A change of many objects, which Escape ends: then all is as it was before, and the user reads so. Its loops
// ask zr::isStopped() for each object, and leave the rest.
#pragma once

#include "base/forward.h"
#include "pal/stopping.h"

class LongChange
{
public:
    LongChange();
    ~LongChange();
    LongChange(const LongChange&) = delete;
    LongChange& operator=(const LongChange&) = delete;

private:
    zr::Stoppable m_work;
    ZrDbTransactionManager* const m_transactions; // null: part of a longer change, or without a drawing
};
