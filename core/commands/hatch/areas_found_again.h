// Areas of hatches that are looked for anew, as their boundary doesn't close any more.
#pragma once

#include <optional>

#include "hatch/followed_areas.h"

// `withAllHoles` has those, too, that it has lost: they are filled, but not because the user wanted it.
// `later` are objects that came since. They bound it only where its own don't any more: copied with all that
// was drawn across it, it is the same.
std::optional<ZrDbImpHatch::Part> tracedAgain(const ZrDbHatch& hatch, const ZrDbImpHatch::Part& old,
                                              const ZrDbImpHatch::Part& withAllHoles,
                                              const ChangedBoundary& changed, Neighbours& neighbours,
                                              const ZrDbObjectIdArray& later);
