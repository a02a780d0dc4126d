// Letters and patterns that stand out of flat faces, or are sunk into them.
#pragma once

#include <vector>

#include "modeler/shape.h"

namespace zr::kernel
{
// Without holes that go through.
std::vector<int> reliefFacesOf(const Shape& solid);
} // namespace zr::kernel
