// How a drag with grips ends, and what dragging leaves out.
#pragma once

#include "base/forward.h"

// How applications drag grips.
int zredGetDragAdditionalControlFlags();
void zredSetDragAdditionalControlFlags(int flags);
bool zredGetMouseUpEndsGripDrag();
void zredSetMouseUpEndsGripDrag(bool ends);
bool zredGetHideOrginialsDuringGripDrag();
void zredSetHideOrginialsDuringGripDrag(bool hide);
