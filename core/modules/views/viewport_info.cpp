#include "modules/views/viewport_info.h"
#include "viewports/viewport_info.h"

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "display/CiRect.h"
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
