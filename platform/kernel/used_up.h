// A face that moves may run over a chamfer, a hole or a boss as a whole: it is used up then, and vanishes.
#pragma once

#include <functional>

#include <Geom_Surface.hxx>

#include "kernel/roundings.h"

namespace zr::kernel
{
using NewSurface = std::function<Handle(Geom_Surface)(const Shape& solid, int face)>;

// The change of a solid without what the faces run over on the way to their new surfaces. Throws when that is
// nothing, or when the others don't close the gap.
ChangedSolid changedWithoutUsedUp(const SharedShape& solid, const std::vector<int>& faces,
                                  const NewSurface& newSurface, const BareChange& change);
} // namespace zr::kernel
