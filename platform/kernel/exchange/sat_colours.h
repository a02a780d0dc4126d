// Colours of single faces and edges, which stand in attributes of these.
#pragma once

#include <map>
#include <string>

#include "gi/colour.h"
#include "kernel/exchange/sat_records.h"

namespace zr::kernel
{

using SatColours = std::map<const SatRecord*, ZrCmEntityColor>; // of the file's records
SatColours coloursIn(const SatFile& file);

// How a program writes them. It may not know the ways of others.
struct ColourWords {
    std::string name = "rgb_color-st-attrib"; // of the attribute
    std::string of(const ZrCmEntityColor& colour) const;
};
ColourWords colourWordsIn(std::string_view text); // which that program wrote; as usual where it says nothing

} // namespace zr::kernel
