// Flat sides of a frame are parted at its mitres. Where one of these pieces can't change alone, as nothing
// beside it could give way, the side goes as a whole.
#pragma once

#include <functional>

#include "modeler/shape_kernel.h"

namespace zr
{
using FaceEdit = std::function<ShapeResult(ShapeKernel&, const SharedShape&, const std::vector<int>& faces)>;

ShapeResult withWholeFaces(ShapeKernel& kernel, const SharedShape& solid, const std::vector<int>& faces,
                           const FaceEdit& edit);
} // namespace zr
