// Walls round solids with steps, as a pool has: the kernel cuts off what lies behind a step. Without their
// inner corners it finds the skin of each piece, and the wall lies round all of them.
#pragma once

#include <functional>
#include <set>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// In few pieces roundings stay whole, which the kernel can't put together again.
enum class PartedBy { OpenFaces, InnerCorners };

// Outside the solid, up to its open faces. The function moves the skin of a piece outwards. Null: the open
// faces aren't flat, or nothing parts the solid so.
TopoDS_Shape wallRoundPieces(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness,
                             PartedBy kind,
                             const std::function<TopoDS_Shape(const TopoDS_Shape&)>& movedSkin);
} // namespace zr::kernel
