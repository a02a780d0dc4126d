// What became of an object. Every command that cuts, joins, replaces or explodes says it here, once: data,
// groups, the border of a viewport, fields and surfaces go on with the heirs, and hatches and dimensions hear
// of them. Nobody looks for a former object by its shape.
#pragma once

#include <vector>

#include "base/Notice.h"
#include "database/ZrDbObject.h"

struct Succession;

// Once the heirs are in the drawing. The old object may be one of them, shorter now, or erased.
//   forGroups: who takes many objects apart calls zrdbJoinGroups with these when all is done
void succeed(ZrDbObjectId old, const ZrDbObjectIdArray& heirs, std::vector<Succession>* forGroups = nullptr);
// Several have become one, which may be one of them; those that aren't erased have stayed out of it then.
// Else it may also lie between them, as the arc of a corner does.
void succeed(const ZrDbObjectIdArray& olds, ZrDbObjectId whole);

// For each old object. Some of them are still open: followers keep what they need, and act when the command
// has ended.
extern Notice<ZrDbObjectId, const ZrDbObjectIdArray& /*heirs*/> objectSucceeded;
