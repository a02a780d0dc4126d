// Walls round solids with steps, as a pool has: the kernel cuts off what lies behind a step. Without their
// inner corners it finds the skin of each piece, and the wall lies round all of them.
#pragma once

#include <set>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Outside the solid, up to its open faces. Null: these aren't flat, or more of the solid lies behind them, or
// it has no inner corners that flat faces end in.
TopoDS_Shape wallRoundPieces(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness);
} // namespace zr::kernel
