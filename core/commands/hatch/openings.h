// Openings in areas of hatches, as for a door in a wall: what the jambs close goes on beside them.
#pragma once

#include <optional>

#include "hatch/followed_areas.h"

// All pieces together. `bounding` has bounded the area, or was made of that. Nothing: it has run out
// elsewhere.
std::optional<ZrDbImpHatch::Part> piecesBesideOpenings(const ZrDbHatch& hatch, const ZrDbImpHatch::Part& area,
                                                       const ChangedBoundary& changed,
                                                       const ZrDbObjectIdArray& bounding);
