// Relative paths of references start at the folder of their drawing. They are made anew when the drawing gets
// its first folder, and, if the user wants that, when it is saved to another one.
#pragma once

#include "database/ZrDbObject.h"

// References that were attached before there was a folder. Each counts until its drawing is saved.
ZrDbObjectIdArray& zredGetDelayResolveXRefRelativePaths();
void zredMarkForDelayXRefRelativePathResolve(const ZrDbObjectId& block);
void zredUnmarkForDelayXRefRelativePathResolve(const ZrDbObjectId& block);
bool zredIsMarkedForDelayXRefRelativePathResolve(const ZrDbObjectId& block);
void registerXRefDelayedPathResolveReactor(); // as long as the program runs
void unregisterXRefDelayedPathResolveReactor();

void registerUpdateXRefRelativePathReactor(); // as long as SAVEAS runs
void unregisterUpdateXRefRelativePathReactor();
