// Selections inside of block references.
#pragma once

#include "database/ZrDbObject.h"

// The containers lead from a block reference in the drawing down to the one at the level, which is counted
// from 0. Selected are entities right inside that one; what lies deeper stands for the block that it is in.
// False: none, or there is no such container.
bool zrdbSsgetAtLevelInternal(const ZrDbObjectIdArray& containers, int level, ZrDbObjectIdArray& selected);
