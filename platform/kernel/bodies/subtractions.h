// Many bodies taken off one.
#pragma once

#include <vector>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{
ShapeResult subtract(const SharedShape& blank, const std::vector<SharedShape>& tools);
} // namespace zr::kernel
