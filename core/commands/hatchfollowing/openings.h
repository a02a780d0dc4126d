// Openings in what bounds areas of hatches, as for a door in a wall.
#pragma once

#include <optional>

#include "hatchfollowing/followed_areas.h"

// What the jambs close goes on beside them: all pieces together. `bounding` has bounded the area, or is one
// of those that came `later` and may have been cut off. Nothing: it has run out elsewhere.
std::optional<ZrDbImpHatch::Part> piecesBesideOpenings(const ZrDbHatch& hatch, const ZrDbImpHatch::Part& area,
                                                       const ChangedBoundary& changed,
                                                       const ZrDbObjectIdArray& bounding,
                                                       const ZrDbObjectIdArray& later);
