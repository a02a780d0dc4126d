// What UNDO would take back, by name.
#pragma once

#include "runtime/ZrString.h"
#include "runtime/ZrStringArray.h"

void zredGetUndoTopItemNames(ZrString& undoName, ZrString& redoName);

bool zredGetRecentUndoHistory(ZrStringArray& names);
bool zredGetRecentRedoHistory(ZrStringArray& names);
bool zredGetRecentUndoHistoryWithSysVars(ZrStringArray& names);
