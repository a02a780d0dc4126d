#pragma once

#include "geometry/matrices.h"
#include "runtime/ZrDbObjectId.h"

class SSet;

// Whoever sees none of the objects that he has moved would think that they are lost: says how to see them.
// Copies aren't in the set, but lie where the matrix takes it.
void tellIfOutOfSight(const SSet& objects, const ZrGeMatrix3d& toCopies = {});
void tellIfOutOfSight(ZrDbObjectId placed);
// Once, until something is drawn in sight again: many places may be typed or pasted at once.
void tellIfDrawnOutOfSight(ZrDbObjectId drawn);
void tellAgainBehindMany(); // where MULTIPLE asks for the next one: they have pushed the first time away
