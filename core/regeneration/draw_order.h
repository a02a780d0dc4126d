// Which objects of a block lie over which, where users have changed that.
#pragma once

#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbSortentsTable.h"

// Null: the objects lie over each other as they were made.
ZrDbObjectPointer<ZrDbSortentsTable> openSortentsTable(ZrDbObjectId block);

// The lowest first.
void sortByDrawOrder(ZrDbObjectId block, std::vector<ZrDbStub*>& entities);
std::vector<ZrDbStub*> entitiesInDrawOrder(ZrDbObjectId block);
// Sorts them so. The highest one, or the lowest; null without any.
ZrDbObjectId ZrDrawOrderSortIdArray(ZrDbObjectIdArray& entities, bool last);
