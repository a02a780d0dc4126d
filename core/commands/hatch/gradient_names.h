// The nine gradients, each with the name that drawings keep ("INVCYLINDER") and a text that users type.
#pragma once

#include "runtime/ZrString.h"

// False: there is none, and the answer stays as it was. Letters don't count; indices are 0 to 8.
bool zredGetGradientDisplayText(ZrString& text, const ZrString& name);
bool zredGetGradientDisplayText(int index, ZrString& text);
bool zredGetGradientName(ZrString& name, const ZrString& text);
bool zredGetGradientValue(int& index, const ZrString& text);

ZrString fullGradientName(int index); // for lists
