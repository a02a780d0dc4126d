// Files of release 12: no marks of classes, and only what there was then. Every program reads
// them.
#pragma once

#include "database/exchange_files.h"

namespace zr
{

class GroupWriter;

void writeRelease12(ZrDbDatabase& database, GroupWriter& out, int codePage, ZrDbExchangeReport& report);

} // namespace zr
