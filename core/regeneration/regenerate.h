// Makes the picture of the drawing anew.
#pragma once

#include "base/forward.h"

void tregenall(bool rebuildIndex, bool bothSpaces, bool throughRegenall);

// One entity. Undraw it before it is drawn anew, or everything stands there twice.
void mundrawx(ZrDbStub* entity);    // in all viewports
bool regenEntity(ZrDbStub* entity); // false: the user interrupts

void regenall();
bool qrgpend();         // something has changed that only a regeneration shows
void doDelayedRegens(); // of viewports that were not in view
