// Flat areas that solids are made of.
#pragma once

#include <memory>
#include <vector>

#include "modeler/region.h"

// Null: the curves make no loop, or several.
std::unique_ptr<ZrDbRegion> areaWithin(const std::vector<const ZrDbEntity*>& curves);
// A region's own, that of a closed curve, or that of a filled or a flat face.
std::unique_ptr<ZrDbRegion> areaOf(const ZrDbEntity& entity);

// The side of the user's Z axis, if the normal leaves his plane.
ZrGeVector3d towardsUser(const ZrGeVector3d& normal);
zr::SharedShape seenByUser(const zr::SharedShape& sheet); // with its front there
