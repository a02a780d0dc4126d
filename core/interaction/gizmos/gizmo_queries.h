// Handles on picked objects that move, turn and scale them. Who wants to change them: ZrGzManager.h.
#pragma once

class SSet;

void InitStockGizmos();
bool willShowGizmos();                     // not where one looks along an axis of the user's system
void doPickFirstGizmo(const SSet* picked); // null: nothing is
void showDefaultGizmo();                   // in place of another one, where picked objects have one
