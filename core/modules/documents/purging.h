// What can be purged.
#pragma once

#include "database/ZrDbObject.h"

Zorv::ErrorStatus collectIdsForPurging(ZrDbDatabase* drawing, const ZrDbObjectIdArray& ids,
                                       ZrDbObjectIdArray& unused);
