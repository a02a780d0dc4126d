// What became of an object. Every command that cuts, joins, replaces or explodes says it here, once: data and
// groups go on with the heirs, and hatches, dimensions, fields and surfaces hear of them. Nobody looks for a
// former object by its shape.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "base/Notice.h"
#include "database/ZrDbObject.h"
#include "geometry/boxes.h"

struct Succession;

struct Heir {
    ZrDbObjectId id;
    std::optional<ZrGeInterval> ofOld =
        {}; // parameters of the old curve that it covers; nothing: all, or unknown
};

// After the heirs are in the drawing and closed. The old object may be one of them, shorter now, or erased.
//   forGroups: who takes many objects apart calls zrdbJoinGroups with these when all is done
void succeed(ZrDbObjectId old, std::span<const Heir> heirs, std::vector<Succession>* forGroups = nullptr);
// Several have become one.
void succeed(const ZrDbObjectIdArray& olds, ZrDbObjectId whole);

extern Notice<ZrDbObjectId, std::span<const Heir>> objectSucceeded; // for each old object
