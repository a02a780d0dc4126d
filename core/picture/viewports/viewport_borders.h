// The borders of viewports in layouts: those of their entities, or of what clips them.
#pragma once

#include "base/forward.h"

// Of one in space; by the entity given, or its own. True: the border's layer is frozen there.
bool syncViewportBorder(ZrViewport* viewport, const ZrDbEntity* border = nullptr);
void syncViewportBorders(); // of all viewports
