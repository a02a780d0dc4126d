// Picks whose numbers were typed: these mean what lies just there, also in views so wide that other things
// are seen at the same place.
#pragma once

#include <optional>

#include "database/local_points.h"

class ZrDbEntity;

enum class Passes { There, Beside, Unknown };
// Two numbers mean a curve at any height.
Passes passesAt(const ZrDbEntity& entity, const LocalPoint& typed);

// By how much what is seen at the place lies before or behind it. 0: it passes there. Nothing: unknown.
std::optional<double> depthFrom(const LocalPoint& typed, const ZrDbEntity& entity);
// Whoever types a height may have rounded it, but 0 is also typed for any height. So what lies near the place
// is meant, up to this distance, and else all. The argument tells how far the nearest is.
double meantUpTo(double nearest);
