// What can be seen of an object, also inside of the blocks that it shows.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "database/seen_limits.h"
#include "database/ZrDbObject.h"

class ZrDbEntity;
class ZrDbExtents;
class ZrGeCurve3d;
class ZrRxClass;
class ZrViewport;
struct DisplayRect;

// By the clipping planes of the view, all of it.
bool isCutAway(const ZrViewport& viewport, const ZrDbEntity& part, const ZrGeMatrix3d& toWorld = {});

// Of the space that the user works in. More may come.
ZrDbObjectIdArray objectsIn(const DisplayRect& box);

struct SeenPart {
    const ZrDbEntity& entity;
    const ZrGeMatrix3d& toWorld;
    const std::vector<SeenLimit>& limits; // of references around it
    const ZrDbObjectIdArray& references;  // these, and tables, the outermost first
    const ZrDbObjectId hiddenBy;          // a layer, or itself or what it belongs to. Null: it is seen
    const long long number = 0;           // of those with faces, the same whatever is near
    const std::uint64_t copy = 0;         // which one, where references stand in rows; 0: the first

    bool isSeenAt(const ZrGePoint3d& place) const; // of the world
    // In the world, and only so far as clipped references show them.
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges() const;
};

// Who wants only some parts: others aren't even opened.
struct WantedParts {
    bool (*kind)(const ZrRxClass& kind);
    bool (*block)(ZrDbObjectId block); // whether there are any in it
};

// Hands on each part. Layers, visibility and clipping planes count as they do on the screen. False: the
// function answered so, and wants no more.
bool forEachSeenPart(ZrDbObjectId object, const std::function<bool(const SeenPart& part)>& visit,
                     const WantedParts* wanted = nullptr);
// The same of what has faces, so that others cost nothing. Boxes lie in their block.
using IsNear = std::function<bool(const ZrGeMatrix3d& toWorld, const ZrDbExtents& box)>;
void forEachPartWithFaces(ZrDbObjectId object, const IsNear& isNear,
                          const std::function<void(const SeenPart& part)>& visit);
bool forEachPart(ZrDbObjectId object,
                 const std::function<bool(const SeenPart& part)>& visit); // hidden ones, too
