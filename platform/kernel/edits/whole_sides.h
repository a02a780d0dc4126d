// Roundings and chamfers as high as the solid, which leave nothing of the sides below their edges: the
// kernel's own need a strip of them.
#pragma once

#include <optional>

#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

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

// Where an edge goes on as a smaller rounding, chamfer, notch or step: the kernel's own would run over that.
struct EdgeEnd {
    gp_Pnt place;
    gp_Vec beyond; // 1 long
};
std::optional<EdgeEnd> endAtOther(const Shape& solid, const EdgeCuts& cuts);
TopoDS_Shape cutUpTo(const EdgeEnd& end, const Shape& solid, const EdgeCuts& cuts);
} // namespace zr::kernel
