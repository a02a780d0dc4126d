// Where the skins of two bodies run close beside each other, they may cross in a small ring that bounds a cap
// of one beyond the other. The kernel looks for crossings from places that it spreads over the faces, and
// misses such rings.
#pragma once

#include <array>
#include <vector>

#include <gp_Lin.hxx>
#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
struct ProbeLine {
    gp_Lin line;
    std::array<gp_Lin, 4> neighbours; // should see the same
};

// Through the top of each, square to the other skin. The flattest first, as many as nobody waits long for.
std::vector<ProbeLine> probesThroughCaps(const std::vector<TopoDS_Shape>& bodies,
                                         const std::vector<TopoDS_Shape>& others);
} // namespace zr::kernel
