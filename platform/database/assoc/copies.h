#pragma once

#include <utility>
#include <vector>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbAssocNetwork;
class ZrDbAssocVariable;
class ZrDbIdMapping;

namespace zr
{
// Copies of constrained objects keep to the same among themselves.
void copyConstraints(const ZrDbIdMapping& map);

ZrString freeNameLike(const ZrDbAssocVariable& variable, ZrDbObjectId network); // "d1" becomes "d4"
// Within its drawing: others have other names. Its formula gets the second of each pair for the first.
ZrDbObjectId addCopy(const ZrDbAssocVariable& variable, ZrDbAssocNetwork& network,
                     const std::vector<std::pair<ZrString, ZrString>>& names = {});
} // namespace zr
