// What a plane cuts out of a solid.
#pragma once

#include "kernel/forms/form_exchange.h"

class ZrGePlane;

namespace zr::kernel
{
ShapeResult sectionOf(const TopoDS_Shape& solid, const ZrGePlane& plane);
} // namespace zr::kernel
