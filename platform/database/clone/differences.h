#pragma once

#include <vector>

#include "database/ZrDbIdMapping.h"
#include "database/ZrDbObject.h"

class ZrDbEntity;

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
// Of all those pairs of an original and what stands in its place. `shown`: what takes its look from them.
std::vector<ZrString> differingNames(const ZrDbIdMapping& inPlace, const ZrDbObjectIdArray& shown,
                                     const ZrDbIdMapping& map);

} // namespace zr
