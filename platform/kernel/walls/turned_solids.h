// Barrels, vases, bowls and planters: solids that an outline has made by turning all round an axis. Their
// walls are found in the plane of that outline, and turned again. The kernel loses the inner side where the
// arc of a bulge, made a whole circle, would cross the axis, and finds none where the outline is a spline.
#pragma once

#include <set>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Below 0 the walls lie outside. Throws where the solid is another one, and where there are no such walls.
TopoDS_Shape hollowTurned(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness);
} // namespace zr::kernel
