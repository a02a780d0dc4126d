// Whether a solid is sound where it has been reshaped.
#pragma once

#include "modeler/shape.h"

namespace zr::kernel
{
// The solid was sound before, and has the same faces and edges now. Checks of whole plates with hundreds of
// holes take seconds. False: it isn't, or only a whole check could tell.
bool isSoundWhereChanged(const Shape& before, const Shape& now);
} // namespace zr::kernel
