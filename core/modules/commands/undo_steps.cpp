#include "modules/commands/undo_steps.h"

#include "database/classic_print.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "undo/private/control_records.h"
#include "undo/private/undo_state.h"
#include "undo/ZrDocUndoController.h"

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

void disableAndClearUndo(bool enable, ZrDbDatabase* database)
{
    if (!database)
        return;
    database->imp()->keepUndo(enable);
    ZrDocUndoController* const history = enable ? nullptr : curDocUndoController();
    if (history)
        history->forgetSteps();
}

bool zredGetRecentCommandsFromUndo(ZrStringArray& names, int most, bool redo,
                                   UndoRedoSkinnyListItemDataArray* items, bool withVariables)
{
    const ZrDocUndoController* const undo = curDocUndoController();
    if (items)
        return undo && undo->recentSteps(*items, most, redo, withVariables);
    UndoRedoSkinnyListItemDataArray steps;
    const bool found = undo && undo->recentSteps(steps, most, redo, withVariables);
    for (const UndoRedoSkinnyListItemData& step : steps)
        names.append(step.name);
    return found;
}
