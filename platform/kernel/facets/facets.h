// Bodies as triangles.
#pragma once

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
// Each face whole, and closed where they meet. A face that can't be cut comes without triangles.
Facets facetsOf(const TopoDS_Shape& body, double deviation);
} // namespace zr::kernel
