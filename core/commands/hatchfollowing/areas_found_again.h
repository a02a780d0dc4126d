// Areas of hatches that are looked for anew, as their boundary doesn't close any more.
#pragma once

#include <optional>

#include "hatchfollowing/followed_areas.h"

// Where a changed area may be found: at the point that was clicked, in the middle of what the hatch fills
// there, then on the way to its corners. All of them lie in it: beside it may be another room.
std::vector<ZrGePoint2d> seedsIn(const ZrDbImpHatch::Part& part, double fineness);

// Where most of its outline has moved the same way, the area lies there now: a wall between two others stays
// that wall though the next one comes to lie where it was.
ZrDbImpHatch::Part movedWithOutline(ZrDbImpHatch::Part part, const ChangedBoundary& changed,
                                    const ZrGeVector3d& normal);

// Where all that bounds it has moved the same way in its plane, the area lies there, whatever else is there.
// So does one whose other edges were only made longer or shorter, if nothing has come into it: a piece of
// wall between two windows. Nothing: it has to be looked for.
std::optional<ZrDbImpHatch::Part> movedWithBoundary(const ZrDbHatch& hatch, const ZrDbImpHatch::Part& old,
                                                    const ChangedBoundary& changed,
                                                    const Neighbours& neighbours);

// `withAllHoles` has those, too, that it has lost: they are filled, but not because the user wanted it.
// `later` are objects that came since. They bound it only where its own don't any more: copied with all that
// was drawn across it, it is the same.
std::optional<ZrDbImpHatch::Part> tracedAgain(const ZrDbHatch& hatch, const ZrDbImpHatch::Part& old,
                                              const ZrDbImpHatch::Part& withAllHoles,
                                              const ChangedBoundary& changed, Neighbours& neighbours,
                                              const ZrDbObjectIdArray& later);
