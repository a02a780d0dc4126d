// The shapes that old solids are combined from, each in its own coordinate system.
#pragma once

#include "modeler/shape_kernel.h"
#include "oldsolids/private/node_record.h"

// A solid, or an area where a height is 0. Null: it can't be made; the user may know why.
zr::SharedShape shapeOf(const LgsNodeRecord& leaf);

// What a fillet or chamfer fills or takes away along its edge.
zr::SharedShape blendOf(const LgsNodeRecord& leaf);
