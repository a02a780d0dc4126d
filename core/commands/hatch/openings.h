// Openings in what bounds areas of hatches, as for a door in a wall.
#pragma once

#include <optional>

#include "hatch/followed_areas.h"

// What the jambs close goes on beside them: all pieces together. `bounding` has bounded the area, or is one
// of those that came `later` and may have been cut off. Nothing: it has run out elsewhere.
std::optional<ZrDbImpHatch::Part> piecesBesideOpenings(const ZrDbHatch& hatch, const ZrDbImpHatch::Part& area,
                                                       const ChangedBoundary& changed,
                                                       const ZrDbObjectIdArray& bounding,
                                                       const ZrDbObjectIdArray& later);

// Some edges of a hole stand where they did, and the area would now flow through between them, or into what
// one has closed that went away. `later` may have been cut off these.
bool flowsIntoHole(const ZrDbImpHatch::Part& area, const ZrDbImpHatch::Part& now, const ZrGeVector3d& normal,
                   const ZrDbObjectIdArray& later);

// Edges that were cut end on its outline now, or on that of a hole: all, unless the user has clicked there.
// Where none was, one may have been erased. Else something that was drawn across the area parts it.
bool closesWhatHasOpened(const ZrDbImpHatch::Part& now, const ZrDbImpHatch::Part& area,
                         const ChangedBoundary& changed, const ZrGeVector3d& normal,
                         const ZrDbObjectIdArray& later);
