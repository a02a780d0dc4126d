// Outlines that come back to one of their corners, as round a hole at their edge.
#pragma once

#include <memory>
#include <vector>

class ZrGeCurve3d;

namespace zr
{
using Outline = std::vector<const ZrGeCurve3d*>; // the caller's

// Without lines that the outline runs along twice. One: it doesn't come back, or the curves don't follow each
// other. None: it only runs there and back.
std::vector<Outline> loopsAtCorners(const Outline& curves, double gap);

// Then an outline that only touches one of its sides comes back to a corner there, too.
void cutSidesAtCorners(std::vector<std::unique_ptr<ZrGeCurve3d>>& sides, double gap);

} // namespace zr
