// New objects come into the drawing here, and old ones leave it.
#pragma once

#include "base/forward.h"
#include "database/stub.h"
#include "runtime/status.h"

// The drawing owns the object from then on, and it is closed. On failure the object is gone, and the user has
// been told.
Zorv::ErrorStatus apndrZrDbEntity(ZrDbEntity* entity); // to where the user works
int apndrZrDbEntity(ZrDbEntity* entity, int paper);    // 0, or -1: failed
Zorv::ErrorStatus moveEntityTo(ZrDbStub* entity, int paper);

// Erases an object and takes it from the display. False: it can't be erased, on a locked layer for example.
bool delent(ZrDbStub* entity);
void deldr(); // the scanner's current one

// Erases an object, or brings an erased one back. False: neither is possible.
bool entdel(ZrDbStub* entity);
