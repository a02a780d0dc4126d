// What can be purged.
#pragma once

#include <set>

#include "database/ZrDbObject.h"

Zorv::ErrorStatus collectIdsForPurging(ZrDbDatabase* drawing, const ZrDbObjectIdArray& ids,
                                       ZrDbObjectIdArray& unused);

// What linetypes from a certain kind of drawings are put together of. eBadArgument without a drawing.
Zorv::ErrorStatus zredGetDgnDataIds(ZrDbDatabase* drawing, std::set<ZrDbObjectId>& ids);    // adds all
Zorv::ErrorStatus zredGetOrphanDgnData(ZrDbDatabase* drawing, std::set<ZrDbObjectId>& ids); // that none uses
int zredPurgeOrphanDgnData(ZrDbDatabase* drawing); // how many are erased
void zrediPurgeEmptyDgnDict(ZrDbDatabase* drawing);
