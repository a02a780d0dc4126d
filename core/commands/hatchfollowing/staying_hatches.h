// Hatches that stay as they are for a while, whatever has bounded them: until a layer is open, or a reference
// is there again.
#pragma once

#include <map>
#include <optional>
#include <set>

#include "hatchfollowing/hatch_change.h"

// The message that tells it. Nothing: it can follow.
std::optional<unsigned> reasonToStay(ZrDbObjectId hatch, const ZrDbObjectIdArray& boundary);
bool hasBoundary(ZrDbObjectId id, ZrDbObjectIdArray& boundary);
bool isShutIn(ZrDbObjectId id); // by its layer, or that of some of its boundary; or it is erased

std::set<ZrDbObjectId> edgesElsewhere(ZrDbObjectId hatch); // it no longer lies on these
std::map<ZrDbObjectId, HatchChange> hatchesLeftBehind(const ZrDbDatabase* drawing); // before it was saved
// Those of older versions and other programs, round references and blocks: they learn what bounds them there.
void tieOldHatches(ZrDbDatabase* drawing);
