#pragma once

#include "database/ZrDbIdMapping.h"

class ZrDbEntity;
class ZrDbObject;

namespace zr
{

// Whoever sees both takes them for one, also by their attributes. They may be of two drawings.
bool areAlike(const ZrDbEntity& one, const ZrDbEntity& other);

// Objects of the same kinds at the same places, with the same texts: whoever sees both blocks takes them for
// one. They may be of two drawings.
bool showsTheSame(ZrDbObjectId block, ZrDbObjectId other);

// How users call a symbol that looks otherwise than the one in whose place it stands for the copies. Empty:
// they look alike, or nobody would miss the other.
ZrString differingName(const ZrDbObject& original, const ZrDbObject& present, const ZrDbIdMapping& map);

} // namespace zr
