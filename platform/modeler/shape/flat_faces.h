// Facets of shapes that have no bent faces and no holes in them, such as boxes and walls. Drawings have them
// by the hundred thousand, and the kernel would think about each for a millisecond.
#pragma once

#include <optional>

#include "modeler/shape_kernel.h"

namespace zr
{
std::optional<Facets> facetsOfFlatFaces(const Shape& shape); // nothing: the kernel has to do it
}
