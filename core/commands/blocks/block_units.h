// Blocks that were drawn in other units than the drawing (INSUNITS) are scaled when they are inserted.
#pragma once

#include "runtime/status.h"

class ZrString;

// From those units to the drawing's. False: one of both has none.
bool zredGetUnitsConversion(int units, double& factor);
Zorv::ErrorStatus zredGetUnitsValueString(int units, ZrString& name); // eBadArgument: there are no such ones
