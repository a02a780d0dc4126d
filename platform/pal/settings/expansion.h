// Folders of one user in texts that should fit all: stored as "%UserProfile%", read as what that is now.
#pragma once

#include "runtime/ZrString.h"

namespace zr
{
ZrString expandStoredText(ZrString text);
ZrString textToStore(ZrString text);
} // namespace zr
