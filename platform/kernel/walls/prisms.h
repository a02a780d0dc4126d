// Bodies that stand straight on an outline, as letters do: their skin is moved in the plane of that. In space
// the kernel finds no place for the many narrow sides of a letter.
#pragma once

#include <vector>

#include <TopoDS_Face.hxx>
#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Null: the body isn't one, its outline bends freely, or nothing is left.
TopoDS_Shape movedPrism(const TopoDS_Shape& body, double outwards);
// Behind walls of that thickness, and down through the wall of what it stands on. Null: it is too narrow for
// any.
TopoDS_Shape roomInPrism(const TopoDS_Shape& body, double thickness, const TopoDS_Shape& ground);
// What stands beside the rest of the body, as a foot at a round corner does, may be too narrow for a room of
// its own: all that is level with it gets one. Null: the sides there aren't upright.
TopoDS_Shape roomAcross(const TopoDS_Shape& part, double thickness, const TopoDS_Shape& body,
                        const std::vector<TopoDS_Face>& openFaces);
} // namespace zr::kernel
