// Folders joined by ";".
#pragma once

#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

ZrArray<ZrString> splitFolders(const ZrString& folders);
ZrString joinFolders(const ZrString& folders, const ZrString& more);
ZrString withoutDoubles(const ZrString& folders); // letters count as they are: names may differ by case alone
