// A step of UNDO as long as the scope.
#pragma once

#include "undo/undo_records.h"

class UndoScope
{
public:
    explicit UndoScope(const wchar_t* name) { uscan(true, name, nullptr); }
    ~UndoScope() { uscan(false, nullptr, nullptr); }
    UndoScope(const UndoScope&) = delete;
    UndoScope& operator=(const UndoScope&) = delete;
};
