// Colours as users type them: "red", "7", "BYLAYER", "0,128,255", "RGB:0,128,255", "book$colour".
// "ColorBook:" lets the user choose one. Gradients have numbers from 1 to 9, and names: "LINEAR".
#pragma once

#include "runtime/ZrString.h"

class ZrCmColor;

namespace BagVars
{
bool scanColor(const wchar_t* text, ZrCmColor& colour); // false: none of these, and the colour stays
using ColourChooser = bool (*)(ZrCmColor& colour);      // false: cancelled
bool letsUsersChoose(ColourChooser choose);             // true, so that a constant can register
ZrString printColor(const ZrCmColor& colour);           // in global words
ZrString colourInWords(const ZrCmColor& colour);        // for users: "ByLayer", "1 (red)"

bool GetGradientName(short number, ZrString& name);
short GetGradientNumber(const wchar_t* name); // -1: none of them; case counts
} // namespace BagVars
