// -LAYOUT: the sheets of the drawing.
#pragma once

#include <vector>

#include "base/forward.h"
#include "runtime/ZrString.h"

void ccLAYOUT();
void cchLAYOUT();

// "Sheet" gives "Sheet (2)", which gives "Sheet (3)"; the first one that is free.
ZrString getDefaultCopyLayoutName(const ZrString& source);
std::vector<ZrString> sheetsOf(const ZrDbDatabase& drawing); // their names, without the model
