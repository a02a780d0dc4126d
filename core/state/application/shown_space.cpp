#include "application/shown_space.h"

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"

bool isTileModeOn()
{
    const ZrDbHeader* const header = activeHeader();
    return !header || header->tilemode();
}

ZrDbObjectId workedSpaceId()
{
    return !curDwg ? ZrDbObjectId() : workingInPaperSpace() ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
}
