// How the areas of a hatch follow what bounds them.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "database/ZrDbHatch.h"
#include "geometry/matrices.h"
#include "hatch/objects_around.h"
#include "notices/followed_changes.h"

class ZrDbCurve;

// How an object has changed that bounds a hatch.
struct BoundaryChange {
    std::optional<ZrGeMatrix3d> move;        // as a whole. Nothing: nobody knows, or it has another shape
    std::shared_ptr<const ZrDbCurve> before; // the curve that it was; may be null
    zr::SharedEdges edges = {};              // as they were, where it has another shape; may be null
    zr::SharedShape shape = {};              // likewise, of a solid on whose faces the hatch may lie
    ZrArray<ZrGePoint3d> corners = {};       // likewise, of what else can be stretched, such as a dimension
    std::shared_ptr<const ShownBlock> shown = {}; // likewise, of a reference
};
struct ChangedBoundary : std::map<ZrDbObjectId, BoundaryChange> {
    ZrGeMatrix3d others; // how all that stays has moved towards the hatch, which may have gone elsewhere
    double rise = 0;     // of the hatch, with the face below it

    std::optional<ZrGeMatrix3d> moveOfAll(const ZrDbObjectIdArray& objects) const; // nothing: they differ
    std::optional<ZrGeMatrix3d> moveOfAll() const;
};

class ZrDbHatchLoop;

void leaveRoomForTexts(ZrDbHatch& hatch); // after it was moved with them, or they look otherwise
bool hasRoomForTexts(const ZrDbHatch& hatch);

enum class Following {
    All,
    Opened, // all, but one goes on beside an opening: what it was before is no more
    Parted, // all, but one fills only a piece of what it did: that in which it was clicked
    Some,
    None
};

// Each area for itself: one that has lost its outline stays as it is and follows nothing any more. With None
// all is as it was. Holes that it loses come back with what has cut them, several objects together perhaps.
Following followBoundary(ZrDbHatch& hatch, const ChangedBoundary& changed, LaterObjects& later);
