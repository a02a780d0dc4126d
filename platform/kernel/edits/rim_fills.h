// What lies between an edge of a flat face and its rounding or bevel.
#pragma once

#include <optional>

#include <gp_Pln.hxx>

#include "kernel/edits/chosen_lines.h"
#include "kernel/edits/shaft_ends.h"

namespace zr::kernel
{
// The planes in which the edge ends. None: another one goes on there, or it is closed.
struct RimEnds {
    std::optional<gp_Pln> first, last;
    double beforeFirst = 0, behindLast = 0; // angles by which its blend is longer
};
// The first face of the blend is the flat one.
TopoDS_Shape fillAlong(const FlatRim& rim, const RimEnds& ends,
                       const CornerBlend& blend); // of a line or an arc
TopoDS_Shape fillAlong(const FlatRim& rim, const RimSpan& span, const CornerBlend& blend);
} // namespace zr::kernel
