#pragma once

#include "database/ZrDbObject.h"

class ZrDbEntity;

// In the current view: more may come. None: there are too many to look at each.
ZrDbObjectIdArray objectsAt(const ZrDbEntity& entity);
