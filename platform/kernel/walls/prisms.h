// Bodies that stand straight on an outline, as letters do: their skin is moved in the plane of that. In space
// the kernel finds no place for the many narrow sides of a letter.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Null: the body isn't one, its outline bends freely, or nothing is left.
TopoDS_Shape movedPrism(const TopoDS_Shape& body, double outwards);
// Behind walls of that thickness, and down through the wall of what it stands on. Null: it is too narrow for
// any.
TopoDS_Shape roomInPrism(const TopoDS_Shape& body, double thickness, const TopoDS_Shape& ground);
} // namespace zr::kernel
