#pragma once

#include "runtime/ZrDbObjectId.h"

class ZrDbAssocNetwork;
class ZrDbAssocVariable;
class ZrDbIdMapping;
class ZrString;

namespace zr
{
// Copies of constrained objects keep to the same among themselves.
void copyConstraints(const ZrDbIdMapping& map);

ZrString freeNameLike(const ZrDbAssocVariable& variable, ZrDbObjectId network); // "d1" becomes "d4"
// Within its drawing: others have other names.
ZrDbObjectId addCopy(const ZrDbAssocVariable& variable, ZrDbAssocNetwork& network);
} // namespace zr
