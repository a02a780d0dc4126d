#pragma once

#include "database/ZrDbIdMapping.h"
#include "database/ZrDbSymbolTable.h"

namespace zr
{

// Where nothing lies yet on the host's own layer, the views of its sheets freeze and color it as the one of
// the reference that it stands for from now on.
void takeViewsOver(ZrDbDatabase& host, const ZrDbIdMapping& replaced);

// What the host has for a record that loses the name of its reference: one for a single kind of dimensions
// would change those of the host's own style.
ZrDbObjectId ownRecordFor(const ZrDbSymbolTable& table, const ZrString& name);

} // namespace zr
