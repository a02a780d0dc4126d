// What can be purged.
#pragma once

#include <set>

#include "database/ZrDbObject.h"

Zorv::ErrorStatus collectIdsForPurging(ZrDbDatabase* drawing, const ZrDbObjectIdArray& ids,
                                       ZrDbObjectIdArray& unused);

// What linetypes from a certain kind of drawings are put together of. eBadArgument without a drawing.
Zorv::ErrorStatus zredGetDgnDataIds(ZrDbDatabase* drawing, std::set<ZrDbObjectId>& ids);    // adds all
Zorv::ErrorStatus zredGetOrphanDgnData(ZrDbDatabase* drawing, std::set<ZrDbObjectId>& ids); // that none uses
Zorv::ErrorStatus zrediGetAllDgnData(ZrDbDatabase* drawing, std::set<ZrDbObjectId>& orphans,
                                     std::set<ZrDbObjectId>& all);
int zredPurgeOrphanDgnData(ZrDbDatabase* drawing);         // how many are erased
bool zrediPurgeOrphanDgnData(ZrDbDatabase* drawing);       // whether some were
Zorv::ErrorStatus zrediPurgeDgnData(ZrDbObject* linetype); // that goes now, and is open for writing
void zrediPurgeEmptyDgnDict(ZrDbDatabase* drawing);

Zorv::ErrorStatus zrediEraseBTRContents(ZrDbObject* block); // others stay as they are
void zrediReSetLastInsertBlockName();                       // INSERT proposes none
