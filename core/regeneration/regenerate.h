// Makes the picture of the drawing anew.
#pragma once

#include "base/forward.h"

void tregenall(bool rebuildIndex, bool bothSpaces, bool throughRegenall);

void regenall();
bool qrgpend();         // something has changed that only a regeneration shows
void doDelayedRegens(); // of viewports that were not in view
