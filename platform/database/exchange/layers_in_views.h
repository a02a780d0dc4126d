// Other programs keep what a layer looks like in single views in its dictionary: a record for each property,
// which names the views and the value in each.
#pragma once

#include "database/group_lists.h"

class ZrDbImpDatabase;
class ZrDbXrecord;

namespace zr
{

void readLayersInViews(ZrDbImpDatabase& drawing); // when the whole file is in
ValueList listInFile(const ZrDbXrecord& record);  // such a one as its layer looks now, others as they are

} // namespace zr
