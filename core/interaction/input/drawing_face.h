// The flat face under a point of the picture, and the coordinate system that the user would have on it.
#pragma once

#include <optional>
#include <vector>

#include "database/ZrDbFullSubentPath.h"
#include "database/ZrDbUcsPlane.h"

class ZrGePlane;

struct DrawingFace {
    ZrDbObjectId entity;
    ZrDbSubentId id;
    std::vector<ZrGePoint3d> outline; // world
    ZrDbUcsPlane plane;               // from its lower left corner; Z comes towards the viewer
    ZrGePoint3d place;                // of it, that lies under the point; world
    double halfWidth = 0, halfHeight = 0;
};

std::optional<DrawingFace> faceUnder(const ZrGePoint3d& local);                           // the nearest one
bool zrediGetDUCSPlane(const ZrGePoint3d& local, ZrDbObjectId& entity, ZrGePlane& plane); // false: none
