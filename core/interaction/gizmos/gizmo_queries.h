// Handles on picked objects that move, turn and scale them. Who wants to change them: ZrGzManager.h.
#pragma once

#include "base/Notice.h"
#include "runtime/ZrPoint.h"

class SSet;

// Squares of objects lie over gizmos: the click is theirs.
extern Notice<ZrPoint<int> /*pointer*/, bool& /*isOnSquare*/> gizmoIsPointedAt;

void InitStockGizmos();
bool willShowGizmos();                     // not where one looks along an axis of the user's system
void doPickFirstGizmo(const SSet* picked); // null: nothing is
void showDefaultGizmo();                   // in place of another one, where picked objects have one
