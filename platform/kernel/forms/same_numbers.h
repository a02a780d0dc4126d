// Edges and corners are known by their numbers, which the kernel gives anew when it moves or resizes a body.
#pragma once

#include "modeler/shape.h"

namespace zr::kernel
{
// What was made of the shape without changing its parts, with the numbers that they had. Null: parts came or
// went.
SharedShape numberedAs(const Shape& before, const SharedShape& made);
} // namespace zr::kernel
