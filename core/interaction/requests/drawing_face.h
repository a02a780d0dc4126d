// The flat face under a point of the picture, and the coordinate system that the user would have on it.
#pragma once

#include <cmath>
#include <optional>
#include <vector>

#include "database/ZrDbFullSubentPath.h"
#include "database/ZrDbUcsPlane.h"
#include "regeneration/seen_parts.h"

class ZrGePlane;
class ZrViewport;

struct DrawingFace {
    ZrDbObjectId entity;
    ZrDbSubentId id;
    std::vector<ZrGePoint3d> outline; // world
    ZrDbUcsPlane plane;               // from its lower left corner; Z comes towards the viewer
    ZrGePoint3d place;                // of it, that lies under the point; world
    double halfWidth = 0, halfHeight = 0;
    ZrDbFullSubentPath path = {}; // to the object that has it: the entity may be a reference
    bool isGrown = false;         // out of a flat object, by its thickness
};

struct LineOfSight { // world
    ZrGePoint3d through;
    ZrGeVector3d towardsViewer; // 1 long
    double nearest = HUGE_VAL;  // what lies higher isn't seen: it is behind the eye, or cut off

    double heightOf(const ZrGePoint3d& place) const { return (place - through).dotProduct(towardsViewer); }
    bool misses(const ZrDbExtents& box) const;
    LineOfSight transformed(const ZrGeMatrix3d& matrix) const;
};
IsNear nearTo(const LineOfSight& line);
LineOfSight sightThrough(const ZrViewport& viewport, const ZrGePoint3d& display);

std::optional<DrawingFace> faceUnder(const ZrGePoint3d& local); // the nearest one
// The one that has a hole there, or another round edge with this centre (world).
std::optional<DrawingFace> faceRoundCentre(const ZrGePoint3d& centre);
// All that a click there may mean, the likeliest first: at an edge those that meet there, then those behind.
std::vector<DrawingFace> facesAt(const ZrGePoint3d& local);
std::vector<DrawingFace> facesAt(const ZrGePoint3d& local, ZrDbObjectId entity); // which was clicked
// This one, whatever lies before it. None: it isn't flat, or the line passes beside it.
std::optional<DrawingFace> faceOn(ZrDbObjectId entity, const ZrDbSubentId& id, const LineOfSight& sight);
std::optional<DrawingFace> faceOn(ZrDbObjectId entity, const LineOfSight& sight); // its nearest one
