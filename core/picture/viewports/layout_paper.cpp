// The sheet that a layout lies on.
#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "settings/preference_block.h"
#include "viewports/current_paper.h"
#include "viewports/paper_geometry.h"

using Layout = ZrDbObjectPointer<ZrDbLayout>;

// Null in model space and without a drawing. The functions below then get no layout and leave
// everything as it is.
ZrDbObjectId shownLayout()
{
    return curDwg && !isTileModeOn() ? ZrDbLayoutManagerImp::getLayoutIdFromBTR(curDwg->paperSpaceId())
                                     : ZrDbObjectId();
}

void prepareCurrentPaper()
{
    {
        // The block ends before the limits are set: the layout is open for writing here, and
        // setLimitsToCurrentPaper opens the same one again.
        const Layout layout(shownLayout(), ZrDb::kForWrite);
        if (layout && !hasPaper(*layout))
            zrdbHostApplicationServices()->plotSettingsValidator()->setDefaultPlotConfig(&*layout);
    }
    setLimitsToCurrentPaper();
}

void setLimitsToCurrentPaper()
{
    const PreferenceBlock& user = prefs();
    const Layout layout(shownLayout());
    // The limits stay the user's own where there is no paper, or where neither paper, margins nor
    // border are shown.
    if (!layout || !hasPaper(*layout) ||
        !(user.ShowPaperBackground || user.ShowPaperMargins || user.ShowPrintBorder))
        return;
    const DisplayRect paper = sheetOnLayout(*layout).paper;
    curDwg->setPlimmin({paper.xMin, paper.yMin});
    curDwg->setPlimmax({paper.xMax, paper.yMax});
}

DisplayRect printableArea()
{
    // An empty rectangle means that no paper is known; sheetWithin then takes the limits.
    const Layout layout(shownLayout());
    return layout && hasPaper(*layout) ? sheetOnLayout(*layout).printable : DisplayRect();
}
