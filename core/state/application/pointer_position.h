// Where the pointer is, for windows that open beside it.
#pragma once

#include "pal/View.h"
#include "runtime/ZrPoint.h"

ZrPoint<int> zredGetCurrentCursorPos(); // on the screen; 0, 0 when there is no pointer
