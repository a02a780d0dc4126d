// Sheets that hang together without being one.
#pragma once

#include <vector>

#include "modeler/shape.h"

namespace zr::kernel
{
// Of each sheet: whether it looks to another side than the first that it hangs together with. What meets
// where more than two end has no common side, nor do sheets that lie on each other.
std::vector<bool> lookingAway(const std::vector<SharedShape>& sheets);
} // namespace zr::kernel
