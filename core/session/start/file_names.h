// File names as people write them, with "/" or "\\".
#pragma once

#include "runtime/ZrString.h"

// Folder with its separator, name without ending, ending with its full stop. Null: not wanted. False: there
// is no file name.
bool zredFNSplit(const ZrString& path, ZrString* folder, ZrString* name, ZrString* extension);

// Drawings find it by its name alone, wherever they lie.
bool isAlongSearchPath(const ZrString& file);
