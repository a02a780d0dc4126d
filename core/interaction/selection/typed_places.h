// Picks whose numbers were typed: these mean what lies just there, also in views so wide that other things
// are seen at the same place.
#pragma once

#include <cmath>
#include <compare>
#include <functional>
#include <optional>

#include "database/local_points.h"

// Whoever types a height may have rounded it, but 0 is also typed for any height. So what lies near the place
// is meant, up to this distance, and else all. The argument tells how far the nearest is.
double meantUpTo(double nearest);
// How far a face may lie from a typed place that means it: heights are rounded, or of an earlier measure. But
// 0 is also typed for any height, and has to lie on it.
double reachOfFaces(const ZrGePoint3d& place);
// To the nearest face that one meets from there along the axes, within that reach. `firstHit` looks for one.
using FirstHit = std::function<std::optional<double>(const ZrGePoint3d& start, const ZrGeVector3d& way)>;
struct WayToFace {
    ZrGePoint3d start;
    ZrGeVector3d way;
    double distance = INFINITY; // from the typed place
};
std::optional<WayToFace> wayToNearestFace(const ZrGePoint3d& place, double reach, const FirstHit& firstHit);
