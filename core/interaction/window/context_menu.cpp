/*
 * Shows a host menu with the current view's window as its owner, at the pointer or at a place in
 * client pixels, which is turned into a screen position first; without a current view the answer
 * is 0.
 */
#include "window/context_menu.h"

#include "application/pointer_position.h"
#include "pal/View.h"
#include "ui/QnHostMenu.h"
#include "window/ZrApView.h"
#include "window/ZrApViewImp.h"

static int showOnScreen(const ZrPoint<int>& place, const QnHostMenu& menu)
{
    const ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    return view ? menu.show(place.x, place.y, view->deviceDependentView()->windowHandle(), true) : 0;
}

int showMenuAtPointer(const QnHostMenu& menu)
{
    return showOnScreen(zredGetCurrentCursorPos(), menu);
}

int showMenuAt(const ZrPoint<int>& place, const QnHostMenu& menu)
{
    const ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    return view ? showOnScreen(view->clientToScreen(place), menu) : 0;
}
