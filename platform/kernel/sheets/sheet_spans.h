// Surfaces that are stretched between edges and curves. All throw when the kernel finds no result.
#pragma once

#include <Geom_BSplineCurve.hxx>

#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
TopoDS_Shape patchLoop(const std::vector<EdgeOfShape>& edges, Smoothness smoothness, double bulge,
                       const Curves& guides);
TopoDS_Shape patchLine(const Curves& line);
TopoDS_Shape blendEdges(const BlendEnd& from, const BlendEnd& to);

// Evenly parametrised.
Handle(Geom_BSplineCurve) lineThrough(const std::vector<gp_Pnt>& points, double first, double last);
} // namespace zr::kernel
