// Sheets of many flat pieces that bend a little everywhere, such as land between surveyed points.
#pragma once

#include <span>

#include <TopoDS_Shape.hxx>

#include "modeler/mesh_form.h"

namespace zr::kernel
{
// Behind flat pieces whose corners go on to other places.
TopoDS_Shape bodyBetween(const Mesh& net, std::span<const ZrGePoint3d> movedCorners);

// Planes beside more than three pieces share no corner: corners go where they are as good as that far from
// all of them. Throws where that is too little here and too much there, and where a piece is bent or has a
// hole.
TopoDS_Shape thickenNet(const TopoDS_Shape& sheet, double thickness);
} // namespace zr::kernel
