// A small house that shows how a view lies while nothing else does.
#pragma once

#include "database/ZrDbExtents.h"

class ZrGiContextImp;

// As large as the box, in its middle.
void drawHouse(const ZrDbExtents& box, ZrGiContextImp& context);
