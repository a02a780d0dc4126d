// Hatches whose outline was turned out of their plane.
#pragma once

#include <optional>

#include "geometry/matrices.h"
#include "notices/followed_changes.h"

class ZrDbHatch;

// From where the hatch lies to where its outline does. Nothing: that lies level with it, or isn't the same
// figure any more.
std::optional<ZrGeMatrix3d> turnOfOutline(const ZrDbHatch& hatch);
// Into the plane of an outline that has become another figure there, round the line in which both meet.
std::optional<ZrGeMatrix3d> foldOfOutline(const ZrDbHatch& hatch, const FollowedChanges& changes);
