#include "modules/commands/undo_steps.h"

#include "database/classic_print.h"
#include "undo/private/control_records.h"
#include "undo/private/undo_state.h"

void zredGetUndoTopItemNames(ZrString& undoName, ZrString& redoName)
{
    if (const ZrDocUndoController* undo = curDocUndoController()) {
        undoName = undo->getTopUndoItemName();
        redoName = undo->getTopRedoItemName();
    }
}

static constexpr int mostRecent = 1000;

bool zredGetRecentUndoHistory(ZrStringArray& names)
{
    return zredGetRecentCommandsFromUndo(names, mostRecent, false);
}
bool zredGetRecentRedoHistory(ZrStringArray& names)
{
    return zredGetRecentCommandsFromUndo(names, mostRecent, true);
}
bool zredGetRecentUndoHistoryWithSysVars(ZrStringArray& names)
{
    return zredGetRecentCommandsFromUndo(names, mostRecent, false, nullptr, true);
}
