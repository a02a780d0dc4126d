// The sheet that a layout lies on.
#include <algorithm>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "layouts/CZrLayoutManager.h"
#include "layouts/paper_geometry.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "settings/preference_block.h"
#include "viewports/viewport_list.h"
#include "window/view_change.h"

using Layout = ZrDbObjectPointer<ZrDbLayout>;

// Null while the model is shown in tile mode or there is no drawing. Callers pass it straight to
// the object pointer and test only whether that opened.
static ZrDbObjectId shownLayout()
{
    return curDwg && !isTileModeOn() ? ZrDbLayoutManagerImp::getLayoutIdFromBTR(curDwg->paperSpaceId())
                                     : ZrDbObjectId();
}

static bool hasSheet(const ZrDbLayout& layout)
{
    return !ZrPlotSettingsManager::getInstance()->validator().plotSetupIsUninitialized(&layout);
}

void CZrLayoutManager::prepareCurrentPaper()
{
    {
        // The inner block closes the layout after writing, before setPLimitsToCurrentPaper opens
        // the same one again.
        const Layout layout(shownLayout(), ZrDb::kForWrite);
        if (!layout || hasSheet(*layout))
            return;
        ZrPlotSettingsManager::getInstance()->validator().setDefaultPlotConfig(&*layout);
    }
    setPLimitsToCurrentPaper();
}

void CZrLayoutManager::setPLimitsToCurrentPaper()
{
    const PreferenceBlock& user = prefs();
    const Layout layout(shownLayout());
    // The limits follow the paper only while its background, margins or print border is shown;
    // otherwise they stay as they are.
    if (!layout || !hasSheet(*layout) ||
        !(user.ShowPaperBackground || user.ShowPaperMargins || user.ShowPrintBorder))
        return;
    const DisplayRect paper = sheetOnLayout(*layout).paper;
    curDwg->setPlimmin({paper.xMin, paper.yMin});
    curDwg->setPlimmax({paper.xMax, paper.yMax});
}

void CZrLayoutManager::updateCurrentPaper(bool zoom)
{
    // Copied out of the block below, because the zoom needs the paper after the layout is closed.
    DisplayRect paper;
    {
        const Layout layout(shownLayout(), ZrDb::kForWrite);
        if (!layout || !hasSheet(*layout))
            return;
        ZrDbImpPlotSettings& settings = *layout->impSettings();
        // The wish stored with the layout is read before the validator clears it below, so it
        // brings one zoom and not one at each update.
        zoom = zoom || settings.zoomToPaperOnUpdate;
        settings.setPrevPlotInit(false);
        settings.setInitializing(false);
        settings.setUpdatePaper(false);
        ZrPlotSettingsManager::getInstance()->validator().setZoomToPaperOnUpdate(&*layout, false);
        paper = sheetOnLayout(*layout).paper;
    }
    setPLimitsToCurrentPaper();
    if (!zoom)
        return;
    // The zoom is meant for the sheet, even while another viewport is current.
    const OverrideCurrentVp sheet(swinddata);
    ViewChange change;
    change.fitWithMargin(paper);
    change.showUnrecorded();
}

DisplayRect CZrLayoutManager::getActivePaperMargin() const
{
    const Layout layout(shownLayout());
    // An empty rectangle tells the caller that no sheet is shown or that it has no paper yet.
    return layout && hasSheet(*layout) ? sheetOnLayout(*layout).printable : DisplayRect();
}
