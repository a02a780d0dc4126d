// What a user who goes on in a file of release 12 finds gone, or as mere lines and texts. What other messages
// tell of isn't counted.
#pragma once

#include "database/exchange_files.h"

class ZrDbTextStyleTableRecord;

namespace zr
{

// Fonts that are known by their name alone: there it is that of a file.
bool namesNoFile(const ZrDbTextStyleTableRecord& style);
ZrString fontFileOf(const ZrDbTextStyleTableRecord& style); // empty: this machine hasn't got the font

std::map<ZrDbOldFileLoss, int> lossesInRelease12(ZrDbDatabase& drawing, ZrDbObjectId sheet);

} // namespace zr
