// Dimensions on a sheet whose view is gone follow the next one that shows what they measure.
#pragma once

#include <map>

#include "text/old_states.h"

// Those that a view on the sheet on the screen has begun to show, each with that view.
void addThoseSeenAgain(std::map<ZrDbObjectId, ChangedObjects>& followers);
