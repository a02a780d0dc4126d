// Polygons and fences that the user draws to select with.
#pragma once

#include <vector>

#include "geometry/points.h"
#include "input/CZrGetUserInput.h"
#include "selection/private/selection_ways.h"

class DestroyedDocWatcher;
class ZrQueryEntity;
class SSet;

// Way: Fence, WindowPolygon, CrossingPolygon.

// Corners until Enter, behind the first one when it is there. UDStatus::Null: they are complete.
// `changed`: the way that the user has turned to while he drew a lasso; null: he can't. `most`: so many are
// enough, 0: until Enter.
int askOutline(CZrGetUserInput& input, const DestroyedDocWatcher& watcher, SelectionWay way,
               std::vector<ZrGePoint3d>& corners, const WhileDrawn& whileDrawn = {},
               SelectionWay* changed = nullptr, int most = 0);

SSet& searchOutline(ZrQueryEntity& query, SelectionWay way, const std::vector<ZrGePoint3d>& corners,
                    int flags, int rejectMask);
