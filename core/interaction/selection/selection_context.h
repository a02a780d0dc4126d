// Places of hatches, for the search that runs now.
#pragma once

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class ZrQueryEntity;

// Whether the current viewport shows a painted place of the hatch at a point of the world: a stroke of its
// pattern under the pick box, or an area around it. The search that runs now then selects it by the marker of
// that place. The direction makes no difference.
bool zrdbHatchHitTest(ZrDbObjectId entity, const ZrGePoint3d& point, const ZrGeVector3d& direction);

// By which marker the search selects the object that it looks at now, in place of the one it has met.
void zrediSetSelectedEntitySelectionMarker(ZrQueryEntity& query, long long marker);
