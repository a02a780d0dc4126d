// Facets of faces that the kernel cuts wrongly, as round rings, or where a hole touches the pole of a sphere.
#pragma once

#include <TopoDS_Face.hxx>

#include "kernel/border_lines.h"
#include "modeler/shape_kernel.h"

namespace zr::kernel
{
enum class Net {
    Even,     // triangles as wide as they are long
    AsItBends // longer where the surface runs straight, as that of a tube does
};
// False: its border crosses itself.
bool cutAsNet(const TopoDS_Face& face, BorderLines& lines, const IMeshTools_Parameters& fineness, Net net,
              Facets::Face& made);
} // namespace zr::kernel
