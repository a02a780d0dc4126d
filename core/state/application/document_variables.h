// How settings of a document are changed: recorded for undo, listeners told.
#pragma once

#include "application/document_region.h"
#include "database/SysVarUndoDescriptor.h"
#include "runtime/status.h"

class ZrDocGlobals;
class ZrDocUndoController;

namespace SetVariable
{
inline constexpr short Undo = 1;
inline constexpr short Notices = 2;
} // namespace SetVariable

// Records the value before it changes. eNoDocument: the globals have none; eLocked: another context holds it.
Zorv::ErrorStatus RecordDocVarUndoInfo(ZrDocGlobals* globals, const SysVarUndoDescriptor* variable,
                                       const void* value);

// Whatever the user's undo would record stays out while this lives. It remembers its own drawing.
class UndoUserOffHelper
{
public:
    UndoUserOffHelper();
    ~UndoUserOffHelper();
    UndoUserOffHelper(const UndoUserOffHelper&) = delete;
    UndoUserOffHelper& operator=(const UndoUserOffHelper&) = delete;

private:
    ZrDocUndoController* m_controller = nullptr; // of the drawing that was current
    DestroyedDocWatcher m_watcher;
};
