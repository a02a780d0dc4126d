// Places of hatches, for the search that runs now.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class ZrQueryEntity;

// By which marker the search selects the object that it looks at now, in place of the one it has met.
void zrediSetSelectedEntitySelectionMarker(ZrQueryEntity& query, long long marker);
