// What lies to the left and to the right of a curve, also at its corners.
#pragma once

#include "geometry/curves3d.h"

#include <memory>
#include <vector>

namespace zr
{

// Splines that were joined of lines and curves have corners: they come apart there, and what is straight
// becomes a line.
std::vector<std::unique_ptr<ZrGeCurve3d>> sidesOf(const ZrGeCurve3d& curve);

// The angle by which the way turns where it goes on along the next curve, above 0 to the left, seen against
// the normal. Where it goes back beside itself, as between circles that touch, it turns to the side where it
// returns: half a turn, or a little more.
double turnBetween(const ZrGeCurve3d& before, const ZrGeCurve3d& after, const ZrGeVector3d& normal);

// Whether the next curve leads back on the one before, as beyond a corner that was overshot.
bool goBackOnThemselves(const ZrGeCurve3d& before, const ZrGeCurve3d& after);

enum class SpikesOn { Left, Right };
// Ways there and back of straight curves enclose nothing: without those that lie on that side of the others.
void dropSpikes(std::vector<std::unique_ptr<ZrGeCurve3d>>& sides, SpikesOn which, bool isClosed,
                const ZrGeVector3d& normal);

} // namespace zr
