// What has bounded a hatch has another shape now, and each of its edges is another one.
#pragma once

#include <vector>

#include "hatchfollowing/followed_areas.h"
#include "modeler/moved_places.h"

// Of what is no single curve. None: some edges came or went, or nobody knows which is which.
std::vector<zr::FollowedEdge> edgesBeyondChange(const ZrDbEntity& now, const BoundaryChange& change);
