// Where extruded splines and ellipses stand flush on one another, the kernel doesn't know their sides for one
// surface, as each begins at a height of its own. Here the others get that of the first.
#pragma once

#include <BRepTools_Modification.hxx>
#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Null: there are none.
Handle(BRepTools_Modification) sharingOfExtrusions(const TopoDS_Shape& body);
} // namespace zr::kernel
