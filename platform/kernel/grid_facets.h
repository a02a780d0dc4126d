// Facets of long spline faces, as springs and bent pipes have them: a grid from end to end. The kernel's own
// way takes a hundred times as long.
#pragma once

#include <IMeshTools_Parameters.hxx>
#include <TopoDS_Face.hxx>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{
bool mayHaveGrid(const TopoDS_Face& face); // it runs round, and ends squarely

// Meets the facets that the other faces at its ends have already. False: they don't fit to each other.
bool cutIntoGrid(const TopoDS_Face& face, const std::vector<TopoDS_Face>& others,
                 const IMeshTools_Parameters& fineness, Facets::Face& made);
} // namespace zr::kernel
