// The kernel's lengths are made for bodies of some dozens of units: of what is smaller, faces don't meet
// where they should. That is made as large, and then small again.
#pragma once

#include "kernel/guard/carried.h"

namespace zr::kernel
{
constexpr double usualSize = 30, leastUsualSize = 1, mostUsualSize = 1000;

// Of small things; others stay as they are.
class UsualSize : public Carried
{
public:
    UsualSize(const std::vector<SharedShape>& shapes, std::vector<Curves> lines,
              const LoftWishes& wishes = {});
};
} // namespace zr::kernel
