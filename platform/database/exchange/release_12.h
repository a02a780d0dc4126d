// Files of release 12: no marks of classes, no handles, and only what there was then. Every program reads
// them.
#pragma once

#include "database/exchange_files.h"

namespace zr
{

class GroupWriter;

void writeRelease12(ZrDbDatabase& database, GroupWriter& out, ZrDbExchangeReport& report);

} // namespace zr
