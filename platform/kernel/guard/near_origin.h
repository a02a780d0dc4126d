// The kernel's numbers have few digits left far from the origin, as where a plan has the coordinates of its
// country: lines don't quite meet there, and cylinders miss the ground. So all that is made there of shapes
// is made near the origin, and brought to its place.
#pragma once

#include <memory>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{
std::unique_ptr<ShapeKernel> nearOrigin(std::unique_ptr<ShapeKernel> kernel);
} // namespace zr::kernel
