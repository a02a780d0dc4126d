#include "application/shown_space.h"

#include "application/current_drawing.h"
#include "database/ZrDbHeader.h"

bool isTileModeOn()
{
    const ZrDbHeader* const header = activeHeader();
    return !header || header->tilemode();
}
