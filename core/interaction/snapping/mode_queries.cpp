/*
 * Needs an open drawing, tile mode off and a current viewport that is paper space itself.
 */
#include "snapping/mode_queries.h"

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "base/old_globals.h"
#include "viewports/ZrViewport.h"

int InPaperSpaceWindow()
{
    return curDwg && !isTileModeOn() && GetCurVP() && GetCurVP()->isPaperspace();
}
