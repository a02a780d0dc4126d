// Solids become walls.
#pragma once

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
// Without the open faces. Below 0 the wall lies outside the solid. Throws when there is no such wall.
TopoDS_Shape hollow(const SharedShape& solid, const std::vector<int>& openFaces, double thickness);
} // namespace zr::kernel
