// The edges of hatches as other programs write them: as their objects run, in any order, and rounded, so that
// they don't quite meet.
#pragma once

#include <vector>

class ZrDbHatchLoop;

namespace zr
{

// Closed ones, as a rule one. Small gaps vanish, larger ones are bridged by straight edges.
std::vector<ZrDbHatchLoop> ringsOf(ZrDbHatchLoop loop);

} // namespace zr
