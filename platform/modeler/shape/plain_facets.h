// Facets of shapes whose faces are planes, or round ones that reach from curve to curve: boxes, cylinders,
// spheres, most fillets. Drawings have them by the hundred thousand, and the kernel would think about each
// for milliseconds.
#pragma once

#include <optional>

#include "modeler/shape_kernel.h"

namespace zr
{
// Nothing: the kernel has to do it.
std::optional<Facets> plainFacets(const Shape& shape, double deviation);
} // namespace zr
