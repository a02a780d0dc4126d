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

// A block here that looks otherwise than the one in whose place it stands for copies.
struct OtherBlock {
    ZrDbObjectId theirs, ours;
};

// Symbols that look otherwise than the ones in whose place they stand for copies, also blocks inside of
// blocks.
struct Differences {
    std::vector<ZrString> names; // as users call them
    std::vector<OtherBlock> blocks;
};
// `shown`: what takes its look from them.
Differences differencesOf(const ZrDbIdMapping& inPlace, const ZrDbObjectIdArray& shown,
                          const ZrDbIdMapping& map);

} // namespace zr
