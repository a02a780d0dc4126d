// Many bodies as one.
#pragma once

#include <vector>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{
ShapeResult unite(std::vector<SharedShape> shapes, double mostSeconds = 1e9); // eStopped: it takes longer
} // namespace zr::kernel
