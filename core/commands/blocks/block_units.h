// Blocks that were drawn in other units than the drawing (INSUNITS) are scaled when they are inserted.
#pragma once

#include <memory>

#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbBlockReference;
class ZrString;

// From those units to the drawing's. False: one of both has none.
bool zredGetUnitsConversion(int units, double& factor);
double millimetresInUnit(); // of the drawing; 1: it has none
// What the sheet counts in on which the user works, by the numbers of INSUNITS; 0: he is in the model.
int unitOfSheet();
Zorv::ErrorStatus zredGetUnitsValueString(int units, ZrString& name); // eBadArgument: there are no such ones

// As large as the block was drawn; an annotative one at the present scale.
std::unique_ptr<ZrDbBlockReference> referenceTo(ZrDbObjectId block, const ZrGePoint3d& place);
