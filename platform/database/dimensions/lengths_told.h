#pragma once

#include "database/ZrDbHeader.h"

namespace zr
{
// What suits new dimensions after all has been scaled into another unit (INSUNITS): they are as large beside
// the others, and tell the same lengths. On sheets they measure what a view shows there at a scale, which is
// 0 for those in the model.
ZrDbHeader valuesInNewUnit(const ZrDbHeader& look, int unitBefore, int unit, double onPaper);
bool tellsTrueLengths(const ZrDbHeader& look, int unit, double scale); // of the model, through a view
} // namespace zr
