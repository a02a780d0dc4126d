/*
 * Makes the core look at the pointer again without a movement, and switches between the waiting
 * and the ordinary pointer. Both go through the active throat; where there is none, the update
 * does nothing and the wait calls go to the application object instead. The methods of ZrApApp
 * just forward to the free functions, so both ways in behave alike.
 */
#include "cursor/cursor_services.h"

#include "application/ZrApApp.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "pal/messages.h"
#include "requests/DrawingView.h"
#include "runtime/ZrPoint.h"
#include "throat/CCmdThroat.h"
#include "winemu/messages.h"

void zredUpdateCursor()
{
    const DrawingView* const view = currentWindow();
    CCmdThroat* const throat = GetActiveCmdThroat();
    POINT place;
    if (!view || !throat || !GetCursorPos(&place))
        return;
    // Mouse messages carry client coordinates, while GetCursorPos gives those of the screen.
    const ZrPoint<int> inView = view->screenToClient({place.x, place.y});
    throat->stuff_mouse(zr::WindowMessage::MouseMove, 0, inView.x, inView.y, 0);
}

namespace
{
// How the system's pointer looks while the core waits, or doesn't.
constexpr int ordinaryPointer = 1;
constexpr int waitingPointer = 2;
} // namespace

void WaitCursorBegin()
{
    if (CCmdThroat* throat = GetActiveCmdThroat())
        throat->set_sys_cursor_type(waitingPointer);
    else
        ZrApAppImp::theApp()->beginWaitCursor();
}
void WaitCursorEnd()
{
    if (CCmdThroat* throat = GetActiveCmdThroat())
        throat->set_sys_cursor_type(ordinaryPointer);
    else
        ZrApAppImp::theApp()->endWaitCursor();
}

void ZrApApp::beginWaitCursor()
{
    WaitCursorBegin();
}
void ZrApApp::endWaitCursor()
{
    WaitCursorEnd();
}
