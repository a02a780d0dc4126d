// Openings that went along a wall, such as a door that is moved beyond the next one.
#pragma once

#include <optional>

#include "hatch/followed_areas.h"

// All areas of the hatch: it closes behind the openings, and ends at them where they are now. Nothing: its
// edges have done something else.
std::optional<ZrDbImpHatch::Part> areasBesideMovedOpenings(const ZrDbHatch& hatch,
                                                           const ChangedBoundary& changed);

// The area would lie elsewhere now, beyond an edge that stays: less than half of its outline has moved.
bool jumpsBeyondEdges(const ZrDbHatch& hatch, const ZrDbImpHatch::Part& area,
                      const std::vector<ZrDbHatchLoop>& now, const ChangedBoundary& changed);
