// Roundings and chamfers as high as the solid, which leave nothing of the sides below their edges: the
// kernel's own need a strip of them.
#pragma once

#include "kernel/edits/edits.h"

namespace zr::kernel
{
struct EdgeCuts {
    std::vector<EdgeRadius> edges;
    int face = -1; // they are chamfers: the radius is what they take beside this face
    double inFace = 0;
};

// They end in the far edge of the side. Refuses what ends before that or beyond it.
TopoDS_Shape cutOverWholeSides(const Shape& solid, const EdgeCuts& cuts);
} // namespace zr::kernel
