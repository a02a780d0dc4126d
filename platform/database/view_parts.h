// What a view refers to and may have to share: a nameless visual style, its sun.
#pragma once

#include "runtime/ZrDbObjectId.h"

namespace zr
{
// Whether any view but that one refers to it: tiles, viewports of all sheets, named views. Erased ones count,
// as they may come back.
bool isPartOfOtherViews(ZrDbObjectId part, ZrDbObjectId view);
} // namespace zr
