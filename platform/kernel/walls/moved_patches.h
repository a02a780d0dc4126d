// Lofts lead from sections with corners to smooth ones: their creases fade out on the way. The kernel finds
// no line in which the offset faces meet there, so they are made one by one, from border to border.
#pragma once

#include <functional>

#include <gp_Pln.hxx>
#include <TopoDS_Edge.hxx>

namespace zr::kernel
{
// Each face has four sides, and a crease becomes smooth on its way.
bool hasFadingCreases(const TopoDS_Shape& sheet);

// Along the normals of the faces. Filled: a solid, with walls between the sheet and where it is then. Throws
// where it has other faces, and where it is bent too sharply for the distance.
TopoDS_Shape movedPatches(const TopoDS_Shape& sheet, double distance, bool isFilled);
// With free borders that lie so far beyond their place: whatever crosses them there can cut them off. Each
// side gets at least as many steps: the kernel takes long to cut faces that have many.
TopoDS_Shape movedPatchesBeyond(const TopoDS_Shape& sheet, double distance, double beyond,
                                int fewestSteps = 32);
// With free borders in planes.
TopoDS_Shape movedPatchesUpTo(const TopoDS_Shape& sheet, double distance,
                              const std::function<gp_Pln(const TopoDS_Edge& border)>& endAt);
} // namespace zr::kernel
