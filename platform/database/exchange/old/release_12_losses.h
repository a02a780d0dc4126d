// What a user who goes on in a file of release 12 finds gone, or as mere lines and texts. What other messages
// tell of isn't counted.
#pragma once

#include "database/exchange_files.h"

class ZrDbTextStyleTableRecord;

namespace zr
{

// The only name that fonts have there; that which the file has on most machines. Empty: this one lacks the
// font.
ZrString fontFileOf(const ZrDbTextStyleTableRecord& style);

std::map<ZrDbOldFileLoss, int> lossesInRelease12(ZrDbDatabase& drawing, ZrDbObjectId sheet);

} // namespace zr
