// What modules and commands ask of the editor for texts in their place.
#pragma once

#include "runtime/ZrDbObjectId.h"

class ZrDbMText;

// False: nobody has edited it.
bool zrEditMTextAttributeInteractive(ZrDbMText* text, const ZrDbObjectId& attribute, bool fieldToText);
void zredSetExistingMText(bool exists);
