// Outlines whose corners leave their plane, as those of a roof that becomes steeper.
#pragma once

#include "geometry/matrices.h"
#include "runtime/ZrArray.h"

class ZrDbEntity;

// These of its corners go where they are led, and its plane turns with them. False: it keeps its plane, which
// the user sees from the front or in a plan, or its corners haven't left, or it has arcs, or they would lie
// in none.
bool turnWithCorners(ZrDbEntity& object, const ZrArray<int>& moved, const ZrGeMatrix3d& matrix);
