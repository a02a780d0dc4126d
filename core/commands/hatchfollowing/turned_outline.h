// Hatches whose outline was turned or lifted out of their plane.
#pragma once

#include <optional>

#include "database/ZrDbObject.h"
#include "geometry/matrices.h"
#include "hatchfollowing/hatch_change.h"

// From where the hatch lies to where its outline does. Nothing: that lies level with it, or isn't the same
// figure any more.
std::optional<ZrGeMatrix3d> turnOfOutline(const ZrDbHatch& hatch);
// Into the plane of an outline that has become another figure there, round the line in which both meet.
std::optional<ZrGeMatrix3d> foldOfOutline(const ZrDbHatch& hatch, const FollowedChanges& changes);
ZrDbObjectIdArray edgesOfOutline(const ZrDbHatch& hatch); // of each area: no islands and texts
// At which those edges are now that lay in its plane: others, far below perhaps, end it without bearing it.
// Nothing: none did, or they have parted.
std::optional<double> heightOfOutline(const ZrDbHatch& hatch, const FollowedChanges& changes);
// At the foot of thick objects or on top, as before. Nothing: there are none.
std::optional<double> heightOnThick(const ZrDbHatch& hatch, const FollowedChanges& changes);
// Solids and blocks don't say how a hatch on one of their faces lies, but it has gone where they all went.
// Nothing: that is in its plane, where it finds its boundary, or the boundary says it.
std::optional<ZrGeMatrix3d> moveOutOfPlane(const ZrDbHatch& hatch, const HatchChange& change);
// The face of a solid on which it lies was pulled elsewhere.
std::optional<ZrGeMatrix3d> moveOfFaceBelow(const ZrDbHatch& hatch, const HatchChange& change);
