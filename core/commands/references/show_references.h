// Shows where referenced drawings, pictures and pages are: picks what shows them in model space, and zooms
// there.
#pragma once

#include "database/ZrDbObject.h"

namespace Quenlark::Zorvexa::Core::Xrefs
{
// 0: done; 1: no ids, or one that is none; 2: a layout is in front; 3: a block can't be opened; 4: nothing
// shows them; 5: one is no reference; 6: they are of several kinds.
int showInModelSpace(const ZrDbObjectIdArray& definitions);
int showInModelSpace(const ZrDbObjectId& definition);
} // namespace Quenlark::Zorvexa::Core::Xrefs
