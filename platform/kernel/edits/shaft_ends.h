// The flat ends of shafts with flats or grooves along them.
#pragma once

#include <optional>
#include <vector>

#include "kernel/edits/chosen_lines.h"

namespace zr::kernel
{
// Places on the circle of an edge.
struct RimSpan {
    double from, to;
};

// Where a blend reaches past flats and grooves it goes on over these, up to their middle: as if the end had
// been turned first. None: it doesn't, or there is none. The edges are one line.
std::optional<RimSpan> spanPastFlats(const std::vector<FlatRim>& rims, double reach);
} // namespace zr::kernel
