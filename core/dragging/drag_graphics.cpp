// What a drag shows. Displays have no lists for it yet, so nothing is drawn.
#include "base/old_globals.h"
#include "dragging/private/drag_state.h"

void eraseDragGraphics() {}

bool ZrDragger::subDrawEntity(ZrDbEntity*, int, bool)
{
    return !rgbrk;
}
