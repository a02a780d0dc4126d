// Lists of annotation scales, as programs read and set them.
#pragma once

#include "database/annotation_scales.h"
#include "runtime/ZrArray.h"

// The user's list for new drawings. Types are those of ScaleListType.
void zredSetDefaultScaleList(const ZrScaleEntry* list, int count, const ZrArray<int>& types);
void zredLoadScaleList(ZrScaleEntry*& list, int& count, ZrDbDatabase* drawing);
