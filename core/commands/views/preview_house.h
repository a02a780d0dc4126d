// A small house that shows how a view lies while nothing else does.
#pragma once

#include "database/ZrDbExtents.h"

// As large as the box, in its middle; to whoever takes what is drawn.
void drawHouse(const ZrDbExtents& box);
