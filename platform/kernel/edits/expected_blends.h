// What roundings and bevels take off and add, judged from their edges alone: the kernel may do something
// else, or leave a part of an edge sharp, and say nothing.
#pragma once

#include "kernel/edits/edits.h"

namespace zr::kernel
{
struct BevelReach {
    double inFace, beside;
};

// Without a reach they are roundings.
bool isBlendedWrongly(const Shape& now, const Shape& before, const std::vector<EdgeRadius>& edges,
                      const BevelReach* bevel = nullptr);
} // namespace zr::kernel
