/*
 * Opens a menu over the current drawing window; a place given in that window's pixels is turned
 * into screen pixels first. Without a current window nothing opens and the answer is 0.
 */
#include "hostui/menu_at_pointer.h"

#include "application/pointer_position.h"
#include "pal/View.h"
#include "requests/DrawingView.h"
#include "ui/QnHostMenu.h"

static int showOnScreen(const ZrPoint<int>& place, const QnHostMenu& menu)
{
    const DrawingView* const view = currentWindow();
    return view ? menu.show(place.x, place.y, view->deviceDependentView()->windowHandle(), true) : 0;
}

int showMenuAtPointer(const QnHostMenu& menu)
{
    return showOnScreen(zredGetCurrentCursorPos(), menu);
}

int showMenuAt(const ZrPoint<int>& place, const QnHostMenu& menu)
{
    const DrawingView* const view = currentWindow();
    return view ? showOnScreen(view->clientToScreen(place), menu) : 0;
}
