// Corners of solids are moved, and the straight edges that end there go along.
#pragma once

#include <gp_Trsf.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
// Flat faces stay so where they can; else they get a fold beside the corner. Throws when there is no such
// solid.
SharedShape movedCorners(const SharedShape& solid, const std::vector<int>& corners, const gp_Trsf& way);
} // namespace zr::kernel
