#include "snapping/mode_queries.h"

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "regeneration/extents.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

int InTileMode()
{
    return curDwg && isTileModeOn();
}
int InPaperSpaceWindow()
{
    return curDwg && !isTileModeOn() && GetCurVP() && GetCurVP()->isPaperspace();
}

double getScreenYExtentSize()
{
    return GetCurVP()->settings().view.height;
}

ZrViewport* getNextVisibleViewport()
{
    ZrViewport* next = GetCurVP() ? GetCurVP()->next() : nullptr;
    while (next && !next->isOnScreen())
        next = next->next();
    return next;
}
