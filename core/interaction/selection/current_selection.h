// What applications ask about the user's selection, and how they make one.
#pragma once

#include "database/ZrDbFullSubentPath.h"
#include "runtime/status.h"

// Picked while no command runs. Objects of which only parts are picked give paths instead of ids.
Zorv::ErrorStatus zredGetPickfirstSelectionSet(ZrDbObjectIdArray& ids, ZrArray<ZrDbFullSubentPath>& paths);
// While it is kept, a command may take the picked objects, and they are picked again afterwards.
Zorv::ErrorStatus zredSetKeepPickfirstSelectionSet(bool keep);
Zorv::ErrorStatus zredGetKeepPickfirstSelectionSet(bool& keep);
Zorv::ErrorStatus zredStorePickfirstSelectionSetIfRequested();
Zorv::ErrorStatus zredRestorePickfirstSelectionSetIfRequested();
Zorv::ErrorStatus zredSetHighlightRestoredPickfirstSelectionSet(bool highlight);
void restoreKeptPicked(); // at the end of a command, unless others have been picked since

// That old applications have switched on, in all drawings.
struct OldSelectionModes {
    int leavesByDefault = 0; // selected objects inside blocks count by themselves
    int fencesInOrder = 0;   // fences answer objects in the order in which they meet them, never nested
};
OldSelectionModes& oldSelectionModes();
