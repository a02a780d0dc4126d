// The geometry of what the user has clicked on, for modules that measure it or build on it. In world
// coordinates. Lengths, nearest points and places of curves: see ZrDbCurve.
#pragma once

#include <memory>
#include <optional>
#include <span>

#include "geometry/classic_transforms.h"
#include "geometry/curves3d.h"
#include "runtime/ZrArray.h"

class ZrDbEntity;

// Of an object that is a single curve; null when it is none, or none of these kinds.
std::unique_ptr<ZrGeCurve3d> getCurveGeometryOfSingleCurveZrDbEntity(const ZrDbEntity& entity,
                                                                     std::span<const ZrGe::EntityId> kinds);

// The straight or round edge that is drawn with the marker, next to the pick. Marker 0: the object itself has
// to be one. Angles of arcs count from the direction that entities with their normal have as X.
std::optional<ZrGeLineSeg3d> getCurrentLineEdgeGeometry(const ZrDbEntity& entity, long long marker,
                                                        const ZrGePoint3d& pick);
std::optional<ZrGeCircArc3d> getCurrentArcEdgeGeometry(const ZrDbEntity& entity, long long marker,
                                                       const ZrGePoint3d& pick);

std::optional<ZrGeVector3d> getEntityNormal(const ZrDbEntity& entity); // none of lines
double getEntityPerimeter(const ZrDbEntity& entity); // of curves, regions and hatches; 0: it has none

// Where snaps would take the pointer on the object.
struct EntitySnap {
    int mode; // one of SnapMode
    ZrGePoint3d point;
};
ZrArray<EntitySnap> getEntitySnapInfo(const ZrDbEntity& entity, int modes, const ZrGePoint3d& pick,
                                      const ZrGePoint3d& last, long long marker = 0);

// From the entity's own system to the world. ListStatus.
int zrdbGetEntECS(const ZrDbEntity* entity, flagmat& toWorld);
