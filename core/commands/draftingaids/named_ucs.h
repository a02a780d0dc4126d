// Coordinate systems that the drawing keeps by their names.
#pragma once

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbUcsPlane;

// "?" lists them. False: the user gives up, or there is none.
bool askNamedUcs(unsigned question, ZrDbObjectId& id);
bool saveUcs(ZrDbUcsPlane& plane); // which bears the name then
void deleteUcs();
bool listUcs(); // false: cancelled
