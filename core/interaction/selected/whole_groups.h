// Groups of which everything is selected: users see and move them as one, if PICKSTYLE and GROUPDISPLAYMODE
// say so.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"

class SSet;

int groupDisplayMode();                                           // 0: not as one; 2: with a frame round each
std::vector<ZrDbObjectIdArray> wholeGroups(const SSet& selected); // their members that are selected
