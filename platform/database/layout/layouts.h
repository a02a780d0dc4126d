// The layouts of one drawing, by name and by block.
#pragma once

#include "database/ZrDbLayout.h"

namespace zr
{

inline constexpr wchar_t modelLayout[] = L"Model";

// Model space and each sheet have one; answers how many were missing.
int completeLayouts(ZrDbDatabase& database);
// A new layout for the block, behind the others. Null: it can't be made.
ZrDbObjectId makeLayout(ZrDbDatabase& database, const wchar_t* name, ZrDbObjectId block);
ZrString nextLayoutName(ZrDbDatabase& database); // "Layout" and the first free number

} // namespace zr
