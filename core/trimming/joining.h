// Curves that become part of another one.
#pragma once

#include "runtime/ZrDbObjectId.h"

// The first one takes what touches it, and stays what it is. How many went into it.
int joinToFirst(const ZrDbObjectIdArray& ids);
