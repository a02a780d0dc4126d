// What lies between an edge of a flat face and its rounding.
#pragma once

#include <optional>

#include <gp_Pln.hxx>

#include "kernel/edits/chosen_lines.h"

namespace zr::kernel
{
// The planes in which the edge ends. None: another one goes on there, or it is closed.
struct RimEnds {
    std::optional<gp_Pln> first, last;
};
// Round the end of a shaft with flats, where it reaches as deep as these.
bool runsPastChord(const FlatRim& rim, const RimEnds& ends);
TopoDS_Shape fillAlong(const FlatRim& rim, const RimEnds& ends, double radius); // of a line or an arc
} // namespace zr::kernel
