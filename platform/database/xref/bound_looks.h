#pragma once

#include <vector>

#include "database/clone/differences.h"

namespace zr
{

// Says what of the referenced drawing looks otherwise since these of the host's own layers and styles stand
// for its. Answers the blocks that do.
std::vector<OtherBlock> tellOtherLooks(const ZrDbDatabase& referenced, const ZrDbIdMapping& replaced);

} // namespace zr
