// The geometry of what the user has clicked on, for modules that measure it or build on it. In world
// coordinates.
#pragma once

#include <memory>
#include <optional>
#include <span>

#include "geometry/classic_transforms.h"
#include "geometry/curves3d.h"
#include "geometry/edge_records.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"

class ZrDbCurve;
class ZrDbEntity;
class ZrGePlane;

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
double getCurveLength(const ZrDbCurve* curve);                         // 0 where it has no end
double getEntityPerimeter(const ZrDbEntity& entity); // of curves, regions and hatches; 0: it has none
// A flat curve that does, or would if a straight line closed it.
bool zrdbIsSelfIntersectEntity(const ZrDbEntity* entity);

// On the curve, as somebody sees it who looks along the direction; `inSpace`, if wanted, as a ruler measures.
Zorv::ErrorStatus getEntityNearestPoint(const ZrDbCurve& curve, const ZrGePoint3d& point,
                                        const ZrGeVector3d& direction, ZrGePoint3d& seen,
                                        ZrGePoint3d* inSpace = nullptr);
bool getXlineOrRayGeometry(const ZrDbEntity& entity, ZrGePoint3d& base,
                           ZrGeVector3d& direction); // of length 1

// Where two edges meet, also where they would if they went on; with a plane, as they lie above one another.
std::vector<ZrGePoint3d> projIntZrDbEntity(const int_3d_ent& a, const int_3d_ent& b, bool extendsA,
                                           bool extendsB, const ZrGePlane* plane = nullptr);

// Where snaps would take the pointer on the object.
struct EntitySnap {
    int mode; // one of SnapMode
    ZrGePoint3d point;
};
ZrArray<EntitySnap> getEntitySnapInfo(const ZrDbEntity& entity, int modes, const ZrGePoint3d& pick,
                                      const ZrGePoint3d& last, long long marker = 0);

// From the entity's own system to the world. ListStatus.
int zrdbGetEntECS(const ZrDbEntity* entity, flagmat& toWorld);
