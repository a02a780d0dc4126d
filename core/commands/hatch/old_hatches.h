// Hatches of old drawings are references to blocks of lines, and remember what they were made of. They become
// real ones once the user edits them or what bounds them.
#pragma once

#include <memory>

#include "database/ZrDbHatch.h"

void watchOldHatches(const ZrDbDatabase* drawing); // that was opened: they follow their boundary

bool isOldHatch(ZrDbObjectId id); // and still knows its boundary
// What the object would be as a hatch: an old one, or a filled area of four corners. Null: it is neither.
std::unique_ptr<ZrDbHatch> asHatch(ZrDbObjectId id);
bool convertOldHatch(ZrDbObjectId id); // keeps its id. False: what is left of its boundary closes no area
void forgetBoundaryOf(ZrDbObjectId oldHatch);
