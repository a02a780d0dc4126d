// The kernel may miss that bodies cross, and call sound what it gives. Lines through both and through the
// result show that: along each, what is inside must follow from what was.
#pragma once

#include <gp_Pnt.hxx>
#include <TopoDS_Shape.hxx>
#include <vector>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{
// Small faults may pass between the lines.
bool follows(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool,
             const TopoDS_Shape& result);
// A solid that was parted from others where both bodies cross.
bool isPartOf(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, const TopoDS_Shape& part);
// Of many, all solids, or all sheets in one plane.
bool isUnionOf(const std::vector<TopoDS_Shape>& parts, const TopoDS_Shape& whole, int mostProbes = 1000);
// Of many tools.
bool isLeftOutside(const TopoDS_Shape& blank, const std::vector<TopoDS_Shape>& tools,
                   const TopoDS_Shape& left, int mostProbes);

// Whether a place off the solid's skin lies inside. For threads and springs: the kernel's own search takes
// hundreds of times as long there, but less where there are many faces.
bool isWithin(const TopoDS_Shape& solid, const gp_Pnt& place);

bool shareAPlane(const TopoDS_Shape& one, const TopoDS_Shape& other); // all faces of both
bool isPolyhedron(const TopoDS_Shape& body); // all its faces are flat, with straight sides
} // namespace zr::kernel
