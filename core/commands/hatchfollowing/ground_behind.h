// Ground that things cut off in a corner or at a wall: behind a round table, in a shower of two lines,
// between the leaf of a door and its arc. `isOnThing` tells which edges of an area are theirs.
#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "hatch/compared_areas.h"

struct WallEnd { // beside a thing
    ZrGePoint2d place;
    ZrGeVector2d way; // towards the thing
};

// Of one wall and the other, in these lengths. No numbers: they don't meet.
std::pair<double, double> waysToCorner(const WallEnd& one, const WallEnd& other);

// Each with the thing itself. A straight one is a partition: behind it lies the next room, as wherever the
// walls beside don't soon meet.
std::vector<Outline> groundBehind(const std::vector<ZrDbHatchLoop>& area,
                                  const std::function<bool(ZrGePoint2d)>& isOnThing);

bool isCutOff(const ZrDbHatchLoop& area,
              const std::function<bool(ZrGePoint2d)>& isOnThing); // the area itself
