// Questions for a block, and where the last one came from.
#pragma once

#include "geometry/matrices.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

// For a leader in the current dimension style. eBadArgument: nothing was inserted.
Zorv::ErrorStatus zredPromptForBlock(ZrDbObjectId& reference);

// What DRGINSERT inserts next.
void zredDrgpreset(const wchar_t* block, const wchar_t* file, const ZrGePoint3d& point,
                   const ZrGeScale3d& scale, double angle, unsigned prompts);

// A block of the drawing at a local point, as large as it is and not turned. Null: there is none.
ZrDbObjectId pinsrt(const ZrGePoint3d& point, const wchar_t* block);
