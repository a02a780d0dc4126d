// Objects that are too large for a format, or nearly so: the user decides what becomes of the save.
#pragma once

#include "base/forward.h"

// After a save that failed for them. True: it must stop; false: the present format may be tried.
bool AbortWhenExceedSizeLimit(ZrDbDatabase* drawing);
// After one that went well. Nobody is asked who doesn't want that: LARGEOBJECTSUPPORT 1.
void NearingSizeLimit(ZrDbDatabase* drawing);
