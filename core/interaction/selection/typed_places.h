// Picks whose numbers were typed: these mean what lies just there, also in views so wide that other things
// are seen at the same place.
#pragma once

#include "database/local_points.h"

class ZrDbEntity;

enum class Passes { There, Beside, Unknown };
// Two numbers mean a curve at any height.
Passes passesAt(const ZrDbEntity& entity, const LocalPoint& typed);
