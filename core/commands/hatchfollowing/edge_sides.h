// On which side of its edges the area of a hatch lies.
#pragma once

#include <vector>

#include "hatch/compared_areas.h"
#include "hatchfollowing/followed_areas.h"

// The area stays on the same side of what bounds it.
struct Sides {
    std::vector<ZrGePoint2d> inside, outside;
    double shareOf(const Outline& area) const; // 1: it has all on the inside, -1: all on the outside
};

Sides sidesOfChangedEdges(const ZrDbImpHatch::Part& before, const ChangedBoundary& changed,
                          const ZrGeVector3d& normal);
