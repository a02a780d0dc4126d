// Roundings that leave nothing of a flat face, such as the round end of a flat bar: the kernel's own need a
// strip of it.
#pragma once

#include "kernel/edits/edits.h"

namespace zr::kernel
{
// Takes off, or fills, what lies between straight edges and their roundings. Refuses what ends in no flat
// face, and where there is too little of the faces.
TopoDS_Shape roundAsMilled(const Shape& solid, const std::vector<EdgeRadius>& edges);
} // namespace zr::kernel
