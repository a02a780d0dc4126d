// What UNDO would take back, by name.
#pragma once

#include "runtime/ZrString.h"
#include "runtime/ZrStringArray.h"
#include "undo/ZrDocUndoController.h"

void zredGetUndoTopItemNames(ZrString& undoName, ZrString& redoName);

bool zredGetRecentUndoHistory(ZrStringArray& names);
bool zredGetRecentRedoHistory(ZrStringArray& names);
bool zredGetRecentUndoHistoryWithSysVars(ZrStringArray& names);

// The drawing records nothing until it is enabled again, and the current document forgets what it has.
void disableAndClearUndo(bool enable, ZrDbDatabase* database);

// The steps that UNDO or REDO would take, the newest first, behind what stands in the list: in `items`, else
// in `names`. Settings that were changed come as "$SYSVAR$" and their name. False: there is nothing to look
// at.
bool zredGetRecentCommandsFromUndo(ZrStringArray& names, int most, bool redo,
                                   UndoRedoSkinnyListItemDataArray* items = nullptr,
                                   bool withVariables = false);
