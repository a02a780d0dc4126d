// Outlines that come back to one of their corners, as round a hole at their edge.
#pragma once

#include <vector>

class ZrGeCurve3d;

namespace zr
{
using Outline = std::vector<const ZrGeCurve3d*>; // the caller's

// Without lines that the outline runs along twice. One: it doesn't come back, or the curves don't follow each
// other. None: it only runs there and back.
std::vector<Outline> loopsAtCorners(const Outline& curves, double gap);

} // namespace zr
