// Surfaces from surfaces. All throw when the kernel finds no result.
#pragma once

#include <TopoDS_Edge.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
TopoDS_Shape offsetSheets(const std::vector<SharedShape>& sheets, double distance);
ShapeResult enclosedBy(const std::vector<SharedShape>& shapes);
TopoDS_Shape trimSheet(const Shape& sheet, const std::vector<SharedShape>& cutters, CutPart& part);
TopoDS_Shape untrimSheet(const Shape& sheet, const std::vector<int>& edges);
std::vector<SharedShape> extendSheet(const Shape& sheet, const std::vector<int>& edges, const Extension& how);
FilletedSheets filletSheets(const SeenSheet& first, const SeenSheet& second, double radius);
} // namespace zr::kernel
