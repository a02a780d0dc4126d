// Colours of single faces and edges, which stand in attributes of these.
#pragma once

#include <map>

#include "gi/colour.h"
#include "kernel/exchange/sat_records.h"

namespace zr::kernel
{

using SatColours = std::map<const SatRecord*, ZrCmEntityColor>; // of the file's records
SatColours coloursIn(const SatFile& file);

} // namespace zr::kernel
