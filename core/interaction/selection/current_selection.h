// What applications ask about the user's selection, and how they make one.
#pragma once

#include "selection/ZrEntitySelector.h"

// Picked while no command runs. Objects of which only parts are picked give paths instead of ids.
Zorv::ErrorStatus zredGetPickfirstSelectionSet(ZrDbObjectIdArray& ids, ZrArray<ZrDbFullSubentPath>& paths);
// While it is kept, a command may take the picked objects, and they are picked again afterwards.
Zorv::ErrorStatus zredSetKeepPickfirstSelectionSet(bool keep);
Zorv::ErrorStatus zredGetKeepPickfirstSelectionSet(bool& keep);
Zorv::ErrorStatus zredStorePickfirstSelectionSetIfRequested();
Zorv::ErrorStatus zredRestorePickfirstSelectionSetIfRequested();
Zorv::ErrorStatus zredSetHighlightRestoredPickfirstSelectionSet(bool highlight);
void restoreKeptPicked(); // at the end of a command, unless others have been picked since

// Of the last command.
Zorv::ErrorStatus zredGetCurrentSelectionSet(ZrDbObjectIdArray& ids);
bool zredIdIsInCurrentSelectionSet(ZrDbObjectId id);
// The selected parts of one of its objects. eKeyNotFound: it isn't selected, noPartSelected: only as a whole.
inline constexpr auto noPartSelected = static_cast<Zorv::ErrorStatus>(550);
Zorv::ErrorStatus zredGetFullSubentPathsForCurrentSelection(ZrDbObjectId id,
                                                            ZrArray<ZrDbFullSubentPath>& paths);

// Asks the user. Whole objects have a path without a part; the number of objects.
int zredMakeSelectionSet(int flags, int rejectMask, ZrArray<ZrDbFullSubentPath>& paths,
                         const ZrEntitySelectorPrompts& prompts = {});

// For old applications, in all drawings. Each answers the old value.
int zredSetLeavesByDefaultMode(int on); // selected objects inside blocks count by themselves
int zredGetLeavesByDefaultMode();
int zredSetR13FenceMode(int on); // fences answer objects in the order in which they meet them, never nested
int zredGetR13FenceMode();
