// Ranges such as "3,7,[10,20)" between the plain numbers that drawings store and those that users read, in
// the units of the current drawing; and the names of units.
#pragma once

#include "database/ZrDbGeoCoordinateSystem.h"
#include "runtime/ZrString.h"

enum RangeKind { AngleValue = 1, DistanceValue, AreaValue }; // others are plain numbers

bool zrdbCanonicalToSystemRange(int kind, const ZrString& canonical, ZrString& system); // always true
bool zrdbSystemRangeToCanonical(int kind, const ZrString& system, ZrString& canonical);

ZrString zredGetSpatialUnitValueString(ZrDbGeoCoordinateSystem::Unit unit);
