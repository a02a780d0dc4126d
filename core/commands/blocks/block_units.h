// Blocks that were drawn in other units than the drawing (INSUNITS) are scaled when they are inserted.
#pragma once

#include <memory>

#include "geometry/points.h"
#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbBlockReference;
class ZrDbBlockTableRecord;
class ZrString;

// From those units to the drawing's. False: one of both has none.
bool zredGetUnitsConversion(int units, double& factor);
bool turnsUnits(double factor); // two of them differ by it
double millimetresInUnit();     // of the drawing; 1: it has none
// The same of annotative blocks: metric drawings tell their size on paper in millimeters, others in inches.
// 1: one of both has no unit.
double factorOnPaper(int unit);
// What the sheet counts in on which the user works, by the numbers of INSUNITS; 0: he is in the model.
int unitOfSheet();
// The block counts in another unit than before: what stands already keeps its factor, and the user is told.
void tellOtherUnit(ZrDbObjectId block, int before);
// The same after a file has replaced what it shows, from a size to another: what stands here in its true size
// stays so. The answer is by how much its numbers have grown with the unit.
double takeUnitOfFile(ZrDbObjectId block, int before, double sizeBefore);
// The block has been made anew of objects of this drawing, and counts as that does from now on. Its copies
// stay as large as they were. The answer is the same.
double countAsDrawing(ZrDbObjectId block);
// How much larger they are than in its block where a symbol stands in its true size: areas that are told
// there keep the unit that is written behind them.
double growthOfNumbers(ZrDbObjectId reference);
Zorv::ErrorStatus zredGetUnitsValueString(int units, ZrString& name); // eBadArgument: there are no such ones

// What the block counts in. One without a unit that stands here already as large as it was drawn counts as
// the drawing does.
int unitOf(const ZrDbBlockTableRecord& block);

// What comes in without a unit, or into a drawing without one, is as large as somebody guesses: that is told
// in silence, too, unless the block has places of that size. What comes in pieces has a name instead.
void tellGuessedUnits(int unit, ZrDbObjectId block, const ZrString& inPieces);
void tellGuessedUnits(ZrDbObjectId block); // before referenceTo

// As large as the block was drawn; an annotative one at the present scale.
std::unique_ptr<ZrDbBlockReference> referenceTo(ZrDbObjectId block, const ZrGePoint3d& place);
