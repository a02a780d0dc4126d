// The blocks of a drawing, and what shows them.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbDatabase;

Zorv::ErrorStatus getBlockReferenceIds(ZrDbObjectId block, ZrDbObjectIdArray& references); // direct ones
void zredListBlocks(const ZrDbDatabase* drawing);                                          // asks which
