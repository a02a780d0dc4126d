// Boxes with a vaulted lid, bodies of guitars and the like: an outline that was pulled up from a flat face to
// one that is bent. Their walls are hard to move where the lid cuts them; the outline alone is hollowed
// easily.
#pragma once

#include <functional>
#include <set>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// The room inside such walls, which sticks out of the open faces. The function hollows a solid with two flat
// ends. Null: the body is another one.
TopoDS_Shape roomUnderDome(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness,
                           const std::function<TopoDS_Shape(const TopoDS_Shape&)>& hollowed);
} // namespace zr::kernel
