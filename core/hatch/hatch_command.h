// HATCH: fills what closed objects surround.
#pragma once

#include "database/ZrDbObject.h"
#include "hatch/hatch_settings.h"

void hatchCommand();

// Loops of the objects that are closed, and of those that close together; the others count for nothing. The
// user is told when there is no hatch. It follows nobody, and lies among the objects where HPDRAWORDER wants
// it.
ZrDbObjectId makeHatch(const ZrDbObjectIdArray& boundary, const fb0data& settings, bool asLines);
