// Curves that become part of another one.
#pragma once

#include "geometry/curve_net.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbEntity;

// The curve becomes another one, and the newest object, as if it had just been drawn. Its dimensions, fields
// and groups go on with it.
bool becomeAnew(ZrDbObjectId curve, const ZrDbEntity& shape);

// How near the ends of these objects lie when they meet: far from the origin coordinates have fewer digits,
// and those of an arc are worked out.
double roundingOf(const ZrDbObjectIdArray& ids);

// The first one takes what touches it, and stays what it is. How many went into it.
int joinToFirst(const ZrDbObjectIdArray& ids);

// Those that touch, end to end, or nearly so. How many went into others.
int joinTouching(const ZrDbObjectIdArray& ids, double gap);

// Polylines whose ends lie no farther apart than the gap become one, the nearest first, and of those that
// touch the ones that look alike. What closes the gap:
enum class GapFiller { ByExtending, BySegment, Either }; // extending moves both ends to where they would meet
struct JoinedPolylines {
    int chains = 0; // so many took others in
    int apart = 0;  // ends that are near enough, but can't be extended to where they would meet
};
JoinedPolylines joinWithin(const ZrDbObjectIdArray& ids, double gap, GapFiller filler);
