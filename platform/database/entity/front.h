// From which side notes, sizes and symbols are read when they have been mirrored.
#pragma once

#include "database/ZrDbImpEntity.h"

namespace zr
{

// A mirror turns the front of a plane with it. One that is parallel to the plane only moves what is written
// there, as in the side view of what is mirrored in the front view, so it goes on facing whom it faced.
ZrGeVector3d frontAfter(const ZrGeMatrix3d& matrix, const ZrGeVector3d& normal);

// As ZrDbExtrusion::transformBy does it for curves, but with that front.
bool transformFront(ZrDbExtrusion& plane, const ZrGeMatrix3d& matrix, bool& isMirrored);

} // namespace zr
