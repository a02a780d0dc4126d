// Lengths that somebody has typed beside the number of a dimension, such as ±0.1 or the pitch of a thread, or
// into the frame of a tolerance. They keep their unit where the drawing counts in another one, and so does
// the number beside them. As drafting standards ask for it, both say then which one that is.
#pragma once

#include "runtime/ZrString.h"

namespace zr
{

struct TypedLengths {
    bool areThere = false;
    bool nameUnit = false;     // as ±0.1 mm does
    bool isMetricName = false; // M10x1.5 and 20H7 are so called wherever they are drawn
};
TypedLengths typedLengths(const ZrString& contents); // the dimension's number stands at the mark "<>"

// With the unit behind the number, where the drawing counts in another one, and without it where that is the
// drawing's own again. The form is that of DIMPOST. A unit of 0 isn't known.
ZrString formNamingUnit(const ZrString& form, int unit, int unitOfDrawing);
// The same of all numbers in the frame of a tolerance.
ZrString frameNamingUnit(const ZrString& frame, int unit, int unitOfDrawing);

} // namespace zr
