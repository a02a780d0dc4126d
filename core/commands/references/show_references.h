// Shows where references are: picks what shows them in model space, and zooms there.
#pragma once

#include "database/ZrDbObject.h"

namespace Quenlark::Zorvexa::Core::Xrefs
{
// 0: done; 1: no ids, or one that is none; 2: a layout is in front; 3: a block can't be opened; 4: nothing
// shows them; 5: one is no block.
int showInModelSpace(const ZrDbObjectIdArray& blocks);
int showInModelSpace(const ZrDbObjectId& block);
} // namespace Quenlark::Zorvexa::Core::Xrefs
