// Colours as users type them: "red", "7", "BYLAYER", "0,128,255", "RGB:0,128,255", "book$colour".
#pragma once

#include "runtime/ZrString.h"

class ZrCmColor;

namespace BagVars
{
bool scanColor(const wchar_t* text, ZrCmColor& colour); // false: none of these, and the colour stays
ZrString printColor(const ZrCmColor& colour);           // in global words
} // namespace BagVars
