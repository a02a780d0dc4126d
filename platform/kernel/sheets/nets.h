// Surfaces through curves of two directions that cross each other. Throws when they don't.
#pragma once

#include "kernel/sheets/sheets.h"

namespace zr::kernel
{
// Where it ends at one of the edges it goes on from the face there.
TopoDS_Shape netOf(const std::vector<Curves>& along, const std::vector<Curves>& across,
                   const std::vector<BlendEnd>& edges);
} // namespace zr::kernel
