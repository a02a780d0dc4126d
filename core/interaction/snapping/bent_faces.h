// Bent faces of solids and surfaces, for snaps in space.
#pragma once

#include <optional>
#include <vector>

#include "modeler/shape.h"
#include "runtime/ZrDbObjectId.h"

struct LineOfSight;

struct BentFace {
    ZrDbObjectId entity;
    zr::SharedShape shape;
    int number;
    ZrGePoint3d place;          // that lies under the pointer
    ZrGeVector3d towardsViewer; // 1 long

    std::optional<ZrGeVector3d> normal() const; // there, towards the viewer. Nothing: the face ends there
    ZrGePoint3d centre() const;                 // of its area: that of a whole pipe lies in its axis
    // Where a line from the point meets it squarely. Nothing: nobody knows, or it does so everywhere.
    std::optional<ZrGePoint3d> footOf(const ZrGePoint3d& point) const;

private:
    std::optional<ZrGePoint3d> footOnSurface(const ZrGePoint3d& point) const;
};

// At a place of the picture (world), before all others of solids and surfaces. Nothing: a flat one lies
// there.
std::optional<BentFace> bentFaceUnder(const ZrGePoint3d& pick);
// The same of walls that rise from lines with thickness: the place alone.
std::optional<ZrGePoint3d> placeOnWallUnder(const ZrGePoint3d& pick);
// Where a line, which needn't be one of sight, meets solids, surfaces and walls of an entity, but not this
// one, and such walls.
std::vector<ZrGePoint3d> placesOnBodies(ZrDbObjectId entity, const LineOfSight& line, ZrDbObjectId but);
