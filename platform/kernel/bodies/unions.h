// Many bodies as one.
#pragma once

#include <vector>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{
ShapeResult unite(std::vector<SharedShape> shapes);
} // namespace zr::kernel
