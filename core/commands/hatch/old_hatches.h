// Hatches of old drawings are references to blocks of lines, and remember what they were made of. They become
// real ones once the user edits them or what bounds them.
#pragma once

#include "base/forward.h"

void watchOldHatches(const ZrDbDatabase* drawing); // that was opened: they follow their boundary

bool isOldHatch(ZrDbObjectId id);      // and still knows its boundary
bool convertOldHatch(ZrDbObjectId id); // keeps its id. False: what is left of its boundary closes no area
void forgetBoundaryOf(ZrDbObjectId oldHatch);
