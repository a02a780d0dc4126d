#pragma once

#include "database/ZrDbHeader.h"

namespace zr
{
// What suits new dimensions after all has been scaled into another unit (INSUNITS): they are as large beside
// the others, and tell the same lengths.
ZrDbHeader valuesInNewUnit(const ZrDbHeader& look, int unitBefore, int unit);
} // namespace zr
