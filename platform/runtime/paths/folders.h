// Names as they stand on disk.
#pragma once

#include "runtime/ZrString.h"

namespace zr
{

// An absolute path without "..": the exact name where it exists, else the one entry that equals it but for
// letter case, else the name as given.
ZrString asOnDisk(const ZrString& path);

// The same, but the last name stays as given, unless a separator ends it or a file has the same letters.
ZrString inFolderOnDisk(const ZrString& path);

// Of other systems, unless a file has just that name.
ZrString withOwnSeparators(const ZrString& path);

bool isSameOnDisk(const ZrString& one, const ZrString& other); // whatever they are called

int pathKind(const ZrString& path); // PathKind

} // namespace zr
