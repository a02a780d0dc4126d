// Lets applications hide more than the dragged object itself.
#pragma once

#include <functional>

#include "database/ZrDbObject.h"

using HideDragStyleCallback = std::function<bool(ZrDbObjectId& original, ZrDbObjectIdArray& hidden)>;

// The array holds the original; what is added is hidden and comes back with it. Null: nobody adds anything.
void zredSetHideDragStyleAddEntIdsCallBack(HideDragStyleCallback callback);
