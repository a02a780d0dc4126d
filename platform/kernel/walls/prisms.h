// Bodies that stand straight on an outline, as letters do: their skin is moved in the plane of that. In space
// the kernel finds no place for the many narrow sides of a letter.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Null: the body isn't one, its outline bends freely, or nothing is left.
TopoDS_Shape movedPrism(const TopoDS_Shape& body, double outwards);
} // namespace zr::kernel
