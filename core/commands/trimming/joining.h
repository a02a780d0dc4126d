// Curves that become part of another one.
#pragma once

#include "runtime/ZrDbObjectId.h"

// The first one takes what touches it, and stays what it is. How many went into it.
int joinToFirst(const ZrDbObjectIdArray& ids);

// Those that touch, end to end, or nearly so. How many went into others.
int joinWithin(const ZrDbObjectIdArray& ids, double gap);
