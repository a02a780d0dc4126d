// How the areas of a hatch follow what bounds them.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "database/ZrDbHatch.h"
#include "geometry/box_tree.h"
#include "geometry/matrices.h"

class ZrDbCurve;

// What may bound a hatch, of a block from some handle on: edges that were cut, joined or taken apart go on in
// them.
class LaterObjects
{
public:
    explicit LaterObjects(std::uint64_t firstHandle) : m_firstHandle(firstHandle) {}
    const ZrDbObjectIdArray& in(ZrDbObjectId block);

private:
    const std::uint64_t m_firstHandle;
    std::map<ZrDbObjectId, ZrDbObjectIdArray> m_objects;
};

// How an object has changed that bounds a hatch.
struct BoundaryChange {
    std::optional<ZrGeMatrix3d> move;        // as a whole. Nothing: nobody knows, or it has another shape
    std::shared_ptr<const ZrDbCurve> before; // the curve that it was; may be null
};
struct ChangedBoundary : std::map<ZrDbObjectId, BoundaryChange> {
    ZrGeMatrix3d others; // how all that stays has moved towards the hatch, which may have gone elsewhere
};

class ZrDbHatchLoop;

enum class Following { All, Some, None };

// Each area for itself: one that has lost its outline stays as it is and follows nothing any more. With None
// all is as it was. Holes that it loses come back with what has cut them, several objects together perhaps.
Following followBoundary(ZrDbHatch& hatch, const ChangedBoundary& changed, LaterObjects& later,
                         std::vector<ZrDbHatchLoop>& lostHoles);
