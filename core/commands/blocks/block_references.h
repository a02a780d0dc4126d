// The blocks of a drawing, and what shows them.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbDatabase;

ZrDbObjectId newBlock(const ZrString& name); // empty, in the current drawing; null: it can't have that name
Zorv::ErrorStatus getBlockReferenceIds(ZrDbObjectId block, ZrDbObjectIdArray& references); // direct ones
// After a block was made anew: how many keep the texts that they had.
void tellOfKeptTexts(ZrDbObjectId block);
// The same: how many show it in a size that only a partner's program can draw.
void tellOfOtherSizes(ZrDbObjectId block);
// Asks which. References to other drawings and the blocks that come from them are left out if nobody wants
// them.
void zredListBlocks(ZrDbDatabase* drawing, bool withReferences);
