// The flat ends of shafts with flats or grooves along them, round or oval.
#pragma once

#include <optional>
#include <vector>

#include "kernel/edits/chosen_lines.h"

namespace zr::kernel
{
// Places on the whole outline of the end, as it was without flats: a turn leads round it. On a circle they
// are angles.
struct RimSpan {
    double from, to;
};

// Where a blend reaches past flats and grooves it goes on over these, up to their middle: as if the end had
// been turned first. None: it doesn't, or there is none. The edges are one line.
std::optional<RimSpan> spanPastFlats(const std::vector<FlatRim>& rims, const ChosenLines& lines,
                                     const CornerBlend& blend);

// A border of the side that lies below a flat or groove, not below the edges: such as the other wall of that.
bool isBelowFlat(const TopoDS_Edge& border, const std::vector<FlatRim>& rims, const CornerBlend& blend);

// The same where arcs and lines make up the outline, as of a strap: how far the edge goes on beyond that end,
// as an angle. None: it ends there.
std::optional<double> angleOverFlat(const FlatRim& rim, const TopoDS_Vertex& end, const ChosenLines& lines,
                                    const CornerBlend& blend);

// What lies between an outline that is no circle and its blend.
TopoDS_Shape fillAtOval(const FlatRim& rim, const RimSpan& span, const CornerBlend& blend);
} // namespace zr::kernel
