// Edges that end where others begin.
#pragma once

#include <memory>
#include <vector>

#include "geometry/curves3d.h"

namespace zr
{
// The smallest areas among them, by the numbers of the edges round each: neighbours share a border. What
// crosses an edge doesn't part it.
std::vector<std::vector<std::size_t>> outlinesAmong(const std::vector<std::unique_ptr<ZrGeCurve3d>>& edges);
} // namespace zr
