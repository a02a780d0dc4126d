// The commands that hatch.
#pragma once

#include "database/ZrDbObject.h"

void hatchCommand();          // asks for the pattern, then for objects
void fhatch(bool isGradient); // asks for points inside of areas; all else is an option

bool recreateBoundary(ZrDbObjectId hatch); // as new objects, which it may follow then; false: cancelled
