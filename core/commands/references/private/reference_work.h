// Holds while references are changed: steps are recorded whatever the user has set UNDO to, and what layers
// of references look like stays settled.
#pragma once

#include "undo/undo_scope.h"

class ReferenceWork
{
public:
    ReferenceWork();
    ~ReferenceWork();
    ReferenceWork(const ReferenceWork&) = delete;
    ReferenceWork& operator=(const ReferenceWork&) = delete;

private:
    const CUndoForcer m_recorded;
};
