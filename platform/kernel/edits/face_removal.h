// Faces are taken away, and the others close the gap: roundings, chamfers, holes and what stands out.
#pragma once

#include "kernel/edits/roundings.h"

namespace zr::kernel
{
// Both throw where a gap stays.
SharedShape withoutFaces(const SharedShape& solid, const std::vector<int>& faces);
ChangedSolid closedOver(const SharedShape& solid, const std::vector<int>& faces); // these alone, all at once
} // namespace zr::kernel
