// Which layers can go, and what is on them, for modules that delete some.
#pragma once

#include "runtime/resbuf.h"
#include "runtime/ZrArray.h"

class ZrDbDatabase;
class ZrDbObjectId;

// Leaves those that may go if nothing in the model and on the sheets is on them: not the current one, 0,
// Defpoints, those of references, nor what blocks have objects on. How many were left out for blocks alone.
int removeUndeletableLayers(const ZrDbDatabase* drawing, ZrArray<ZrDbObjectId>& layers);
int removeBlockDefLayers(const ZrDbDatabase* drawing, ZrArray<ZrDbObjectId>& layers);
void deleteObjectsOnLayer(ZrDbObjectId layer);           // of the current drawing
ZrDbObjectId ssObjectId(const zds_name& set, int index); // null: it has none there
