// Polygons and fences that the user draws to select with.
#pragma once

#include <vector>

#include "geometry/points.h"
#include "selection/private/selection_ways.h"

class CZrGetUserInput;
class DestroyedDocWatcher;
class ZrQueryEntity;
class SSet;

// Corners until Enter, added to those that are there. UDStatus::Null: they are complete.
int askOutline(CZrGetUserInput& input, const DestroyedDocWatcher& watcher, std::vector<ZrGePoint3d>& corners);

// Way: Fence, WindowPolygon, CrossingPolygon.
SSet& searchOutline(ZrQueryEntity& query, SelectionWay way, const std::vector<ZrGePoint3d>& corners,
                    int flags, int rejectMask);
