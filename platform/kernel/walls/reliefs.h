// Letters and patterns that stand out of flat faces, or are sunk into them.
#pragma once

#include <vector>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{
// Without holes that go through.
std::vector<int> reliefFacesOf(const Shape& solid);
// Only what is sunk in, but also where it runs over a border, or through the whole.
std::vector<int> dentFacesOf(const SharedShape& solid);
// Only what stands out of a flat face and is level with one beside that, as lugs are with the top of a
// housing.
std::vector<int> lugFacesOf(const SharedShape& solid);
} // namespace zr::kernel
