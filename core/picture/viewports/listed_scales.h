// The annotation scales of a drawing, as an array.
#pragma once

#include "base/forward.h"
#include "database/annotation_scales.h"

// A null drawing is the working one; without one the array stays as it is. Filtered: without the
// scales of external references, but for the current one, those in `keepIds`, and those of viewports if
// wanted.
void zredLoadAndFilterScaleList(ZrScaleEntry*& list, int& count, bool filterXrefScales,
                                bool keepViewportScales, ZrDbDatabase* drawing);
void zredLoadAndFilterRefScaleList(ZrScaleEntry*& list, int& count, bool filterXrefScales,
                                   bool keepViewportScales, const ZrDbObjectIdArray& keepIds,
                                   ZrDbDatabase* drawing);
void zredFreeScaleList(ZrScaleEntry* list, int count);
