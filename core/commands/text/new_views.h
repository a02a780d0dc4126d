// Dimensions on a sheet whose view is gone follow the next one that shows what they measure.
#pragma once

#include <map>
#include <optional>

#include "text/old_states.h"

// Those that a view on the sheet on the screen has begun to show, each with that view.
void addThoseSeenAgain(std::map<ZrDbObjectId, ChangedObjects>& followers);

// Where the view that is gone had shown the model. Only then the next one knows what lies under the ends of a
// dimension. Nothing: it was lost before the drawing was opened.
void keepLostView(ZrDbObjectId ties, const ZrGeMatrix3d& toSheet);
std::optional<ZrGeMatrix3d> placeInLostView(ZrDbObjectId ties);
