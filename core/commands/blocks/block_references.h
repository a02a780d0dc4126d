// The blocks of a drawing, and what shows them.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbDatabase;

ZrDbObjectId newBlock(const ZrString& name); // empty, in the current drawing; null: it can't have that name
Zorv::ErrorStatus getBlockReferenceIds(ZrDbObjectId block, ZrDbObjectIdArray& references); // direct ones
// Asks which. References to other drawings and the blocks that come from them are left out if nobody wants
// them.
void zredListBlocks(ZrDbDatabase* drawing, bool withReferences);
