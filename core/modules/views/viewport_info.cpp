/*
 * Finds viewports by number, lists them, measures them and registers reactors for their changes.
 * The lists come from two chains: firstviswind() with nextVis() for those on the screen, windlist
 * with next() for all. The CVPorts questions set the current viewport against the head of
 * windlist, or look one up by its number.
 */
#include "modules/views/viewport_info.h"
#include "viewports/viewport_info.h"

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "display/CiRect.h"
#include "display/pixel_conversions.h"
#include "graphics/window.h"
#include "runtime/ZrPoint.h"
#include "viewports/viewport_list.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"

const void* zredGetCurrentViewportHandle()
{
    return GetCurVP();
}

bool zredGetCurrentViewportData(ZREDVIEWPORTINFO* info)
{
    return zredGetViewportData(zredGetCurrentViewportHandle(), info);
}

bool zredGetViewportBoundsInScreenCoords(int& left, int& bottom, int& right, int& top)
{
    const ZrViewport* const viewport = GetCurVP();
    if (viewport)
        viewport->windowBounds(left, bottom, right, top);
    return viewport;
}

ZrViewport* zredGetViewportHandle(int number)
{
    return findvport(number);
}

void getVisViewport(ZrArray<ZrViewport*>& viewports)
{
    // The array is emptied first, so nothing of the caller's stays in it. It then holds plain
    // pointers into the chain, good only as long as the viewports themselves.
    viewports.clear();
    for (ZrViewport* each = firstviswind(); each; each = each->nextVis())
        viewports.append(each);
}

void getAllViewports(ZrArray<ZrViewport*>& viewports)
{
    viewports.clear();
    for (ZrViewport* each = windlist; each; each = each->next())
        viewports.append(each);
}

void getViewportNumbers(ZrArray<int>& numbers)
{
    numbers.clear();
    // This is the same walk as in getVisViewport(), so equal indices belong together while the
    // chain doesn't change.
    for (const ZrViewport* each = firstviswind(); each; each = each->nextVis())
        numbers.append(each->windowNumber());
}

void zredZrViewportAddReactor(ZrViewportReactor* reactor)
{
    ZrViewportReactorMgr::instance().addReactor(reactor);
}

void zredZrViewportRemoveReactor(ZrViewportReactor* reactor)
{
    ZrViewportReactorMgr::instance().removeReactor(reactor);
}

void zredViewFinalChangeAddReactor(ZrEdViewFinalChangeReactor* reactor, bool add)
{
    ZrEdViewFinalChangeManager& manager = ZrEdViewFinalChangeManager::instance();
    add ? manager.addReactor(reactor) : manager.removeReactor(reactor);
}

bool CVPorts::InWind(const ZrViewport* viewport, int x, int y)
{
    return InViewport({x, WinNormalizeY(y)}, viewport);
}

int CVPorts::ViewportLogicalLimits(CiRect& limits, int number)
{
    const ZrViewport* const viewport = number ? getWindData(number) : GetCurVP();
    if (!viewport)
        return 0;
    const auto [x1, y1, x2, y2] = viewport->logicalView();
    // The second and fourth values trade places because rows go up here: a view of 0, 0, 400, 300
    // becomes the limits 0, 300, 400, 0.
    limits = {x1, y2, x2, y1};
    // getWindData() may yield a viewport with another number than the one asked for, so the number
    // is compared before it is returned. The limits have been written by then even if the answer
    // is 0.
    return !number || viewport->windowNumber() == number ? viewport->windowNumber() : 0;
}

bool CVPorts::TopwindIsCurrent()
{
    return GetCurVP() == windlist;
}

bool CVPorts::IsFloatingModelView()
{
    const ZrViewport* const viewport = GetCurVP();
    // Both conditions are needed: a floating viewport is current while the head of the list is
    // still the sheet.
    return viewport && viewport->isFloating() && windlist && windlist->isPaperspace();
}
