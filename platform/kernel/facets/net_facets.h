// Facets of freely bent faces, as springs, bent pipes and hulls have them: the kernel makes a dozen times as
// many, and takes minutes for fine ones. And of those that it cuts wrongly, as where a hole touches the pole
// of a sphere.
#pragma once

#include <TopoDS_Face.hxx>

#include "kernel/facets/border_lines.h"
#include "modeler/shape_kernel.h"

namespace zr::kernel
{
// False: its border crosses itself.
bool cutAsNet(const TopoDS_Face& face, BorderLines& lines, Facets::Face& made);
} // namespace zr::kernel
