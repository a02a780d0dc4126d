#pragma once

#include "kernel/form_exchange.h"

namespace zr::kernel
{
// Faces that then lie on one surface become one, but not where the operands had an edge between them.
std::vector<SharedShape> splitBy(const TopoDS_Shape& solid, const TopoDS_Shape& sheet);
ShapeResult combine(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap = 0);
} // namespace zr::kernel
