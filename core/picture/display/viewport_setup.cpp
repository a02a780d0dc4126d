/*
 * Brings the viewports into step with a drawing that was just made or read and with a window of
 * another size, and removes graphics by viewport number. After loading, the stored tiles or layout
 * viewports are tried first, and one viewport filling the window is the fallback. After a resize,
 * the sheets before and after are compared to choose between regenerating everything and doing
 * only what was put off. Without a current display these functions do nothing.
 */
#include "display/viewport_setup.h"

#include <map>

#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "display/ZrDisplay.h"
#include "documents/drawing_start.h"
#include "notices/editor_notices.h"
#include "regeneration/regenerate.h"
#include "viewports/current_paper.h"
#include "viewports/layout_viewports.h"
#include "viewports/regen_marks.h"
#include "viewports/tiles.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"

namespace
{
// One viewport fills the window and shows the limits of the drawing.
void showOneViewport(ZrViewport& viewport)
{
    viewport.MaxInit();
    viewport.InitializeScaling();
    rebuildActiveVports();
    // Reactors are told last, when scaling and the list of active viewports are already set up.
    ZrViewportReactorMgr::instance().notify(&ZrViewportReactor::zrZrViewportViewInitialized, &viewport);
}
} // namespace

void setupCurrentViewport(ZrDwgInitType type)
{
    ZrViewport* const viewport = GetCurVP();
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!viewport || !display)
        return;
    viewport->setDisplay(display);
    display->winClose(true, false);
    if (!isNewDrawing(type))
        prepareCurrentPaper(); // exchange files of release 12 tell none
    // A new drawing skips loading altogether. For others a loader that returns false leads to the
    // single viewport below.
    const bool isShown =
        !isNewDrawing(type) && (isTileModeOn() ? loadTiles(activeTiles, false) : loadViewportsOfLayout());
    if (!isShown)
        showOneViewport(*viewport);
    display->clearAllWindows();
}

void dsscale(bool, bool)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!activeHeader() || !display)
        return;
    std::map<const ZrViewport*, DisplayRect> sheets;
    // The old sheets must be noted before OnScreenResize, or there would be nothing to compare
    // with. The iterator makes the viewports current in turn, which is why GetCurVP names a
    // different one in each pass.
    for (ALLWNDSIterHelper each; !each.done(); each.next())
        sheets[GetCurVP()] = GetCurVP()->scale().sheet;
    display->OnScreenResize(ZrDisplay::kScreenMode);
    bool isStale = false;
    for (ALLWNDSIterHelper each; !each.done(); each.next()) {
        // One changed sheet is enough, but the loop goes on, because the next line has to reach
        // the remaining viewports. There too, a refresh that was already asked for stays.
        isStale |= !(sheets[GetCurVP()] == GetCurVP()->scale().sheet);
        GetCurVP()->regenMarks().needsRefresh |= hasOldFaces(*GetCurVP());
    }
    if (isStale)
        regenerate(What::All);
    else
        doDelayedRegens();
    statusLineChanges(StatusLinePart::Coordinates);
    display->UpdateDisplay();
    zredSendDwgViewResized(reinterpret_cast<std::intptr_t>(display->nativeWindow()));
}

void RemoveAnonymousGraphics(int viewportNumber)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    // A number that finds no viewport stays apart from 0: it removes nothing, while 0 clears all
    // viewports.
    ZrViewport* const viewport = viewportNumber ? findvport(viewportNumber) : nullptr;
    if (display && viewport)
        display->RemoveAnonymousGraphics(*viewport);
    else if (display && !viewportNumber)
        display->RemoveAnonymousGraphics();
}

void remove_drawing_graphics(short viewportNumber)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    for (ZrViewport* each = windlist; each; each = each->next())
        if (!viewportNumber || each->windowNumber() == viewportNumber)
            display->removeDrawingGraphics(*each);
}
