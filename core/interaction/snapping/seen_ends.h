// Ends of edges as they are seen where faces hide what is behind them.
#pragma once

#include <optional>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class Aperture;
class ZrGeCurve3d;

// Where an edge of an object runs into a face that hides its end, such as that of a beam in a wall:
// nobody means the end that he doesn't see. So it is where he points at such a place, though the edge comes
// out of the wall again. Nothing: the end itself counts.
std::optional<ZrGePoint3d> seenEnd(const Aperture& aperture, const ZrGeCurve3d& edge, const ZrGePoint3d& end,
                                   ZrDbObjectId object);
