// The kernel tells of edges that it has moved that they may lie a thousandth of a unit off their faces,
// though they lie exactly on them. Where that is much beside a wall, it takes corners on both sides of it for
// one.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Far from the origin numbers have no digits for the usual tolerance: curves and faces would miss each other.
double leastToleranceAt(double farthest); // coordinate of the body

// Its edges and corners tell how far off they really are.
void measureEdges(const TopoDS_Shape& body);
} // namespace zr::kernel
