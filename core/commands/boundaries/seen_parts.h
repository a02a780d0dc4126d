// What can be seen of an object, also inside of the blocks that it shows.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "database/ZrDbObject.h"
#include "geometry/matrices.h"

class ZrDbEntity;
class ZrGeCurve3d;
struct DisplayRect;

ZrDbObjectIdArray objectsIn(const DisplayRect& box); // of the space that the user works in; more may come

// The outline of a clipped reference.
struct SeenLimit {
    ZrGeMatrix3d toOutline; // from the world; the outline lies at height 0
    std::vector<ZrGePoint2d> outline;
    bool hidesInside;

    bool shows(const ZrGePoint3d& place) const; // of the world
};

struct SeenPart {
    const ZrDbEntity& entity;
    const ZrGeMatrix3d& toWorld;
    const std::vector<SeenLimit>& limits; // of references around it

    bool isSeenAt(const ZrGePoint3d& place) const; // of the world
    // In the world, and only so far as clipped references show them.
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges() const;
};

// Hands on each part. Layers and visibility count as they do on the screen. False: the function answered so,
// and wants no more.
bool forEachSeenPart(ZrDbObjectId object, const std::function<bool(const SeenPart& part)>& visit);
