// Handles on picked objects that move, turn and scale them.
#pragma once

class SSet;

void InitStockGizmos();
bool willShowGizmos();
void doPickFirstGizmo(const SSet* set);
