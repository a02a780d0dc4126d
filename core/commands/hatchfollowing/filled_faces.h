// What hatches fill of the faces of solids, and go on filling when these change.
#pragma once

#include "hatchfollowing/earlier_areas.h"

enum class Faces {
    Any,
    AsBefore // its solid has taken in others: their faces don't become its own
};

// Some of its areas lie elsewhere than the faces that they have filled until then, which may hide them.
bool hasLeftFaces(const ZrDbHatch& hatch, const ChangedBoundary& changed);

// In plans hatches end at all edges that are seen from above, and the upper end of a tapered column lies over
// its foot. What has filled faces of solids goes on filling these, whatever `areas` it has found so. On top
// of a board nothing ends it that lies below; at its foot pockets do, and steps that were cut into it.
// Nothing: it filled none, or nobody knows where they are. None: another solid has the place that was
// clicked.
std::optional<Following> followFaces(ZrDbHatch& hatch, const HatchedArea& before, Following areas,
                                     const ChangedBoundary& changed, const LaterObjects& later, Faces wanted);

// Some of it still lies where the solid has had a face: a pocket takes only a part of that down.
bool isStillOnFace(const ZrDbHatch& hatch, ZrDbObjectId solid, const zr::SharedShape& before);
