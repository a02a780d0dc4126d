/*
 * Answers Win32 calls about pointer, cursor, focus, capture, windows and keys from the one Seat,
 * which holds that state; this code keeps none. Calls that swap a value read the old one before
 * setting the new one and return it. Timers and the tick count go to other platform functions.
 */
#include "winemu/messages.h"

#include "pal/clock.h"
#include "pal/keyboard.h"
#include "pal/Operation.h"
#include "pal/queue.h"
#include "pal/Seat.h"
#include "pal/Timer.h"

#include <cwctype>
#include <memory>

using zr::Seat;
namespace Key = zr::Key;

namespace
{
// The top bit of a short, so a caller may also test for a result below zero.
constexpr short Down = static_cast<short>(0x8000);

// Returns the point, which the callers have found not to be null, so it can end a chain of && as
// true. The new place comes by value and is worked out before the old one is overwritten.
POINT* moved(POINT* point, POINT to)
{
    *point = to;
    return point;
}
} // namespace

UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure)
{
    return zr::setWindowTimer(window, id, milliseconds, procedure);
}

BOOL KillTimer(HWND window, UINT_PTR id)
{
    return zr::killWindowTimer(window, id);
}

DWORD GetTickCount()
{
    return Quenlark::Zorvexa::PAL::TickCount::getTickCount();
}

BOOL GetCursorPos(POINT* point)
{
    return point && moved(point, Seat::get().pointer());
}

BOOL SetCursorPos(int x, int y)
{
    Seat::get().placePointer({x, y});
    return TRUE;
}

HCURSOR SetCursor(HCURSOR cursor)
{
    HCURSOR old = Seat::get().cursor();
    Seat::get().setCursor(cursor);
    return old;
}

HCURSOR GetCursor()
{
    return Seat::get().cursor();
}

BOOL ClientToScreen(HWND window, POINT* point)
{
    return point && IsWindow(window) && moved(point, Seat::get().toScreen(window, *point));
}

BOOL ScreenToClient(HWND window, POINT* point)
{
    return point && IsWindow(window) && moved(point, Seat::get().toClient(window, *point));
}

BOOL GetWindowRect(HWND window, RECT* rectangle)
{
    if (!rectangle || !IsWindow(window))
        return FALSE;
    *rectangle = Seat::get().screenRectangle(window);
    return TRUE;
}

BOOL GetClientRect(HWND window, RECT* rectangle)
{
    // This call also rejects a null rectangle or a bad window, and leaves the screen position for
    // the next step: {100, 50, 500, 350} becomes {0, 0, 400, 300}.
    if (!GetWindowRect(window, rectangle))
        return FALSE;
    *rectangle = {0, 0, rectangle->right - rectangle->left, rectangle->bottom - rectangle->top};
    return TRUE;
}

HWND SetCapture(HWND window)
{
    HWND old = Seat::get().capture();
    Seat::get().setCapture(window);
    return old;
}

BOOL ReleaseCapture()
{
    // A null window stands for no capture.
    Seat::get().setCapture(nullptr);
    return TRUE;
}

HWND GetFocus()
{
    return Seat::get().focus();
}

HWND SetFocus(HWND window)
{
    HWND old = GetFocus();
    Seat::get().setFocus(window);
    return old;
}

HWND GetParent(HWND window)
{
    return Seat::get().parent(window);
}

BOOL IsWindow(HWND window)
{
    return Seat::get().isWindow(window);
}

BOOL IsWindowEnabled(HWND window)
{
    return Seat::get().isEnabled(window);
}

BOOL SetForegroundWindow(HWND window)
{
    SetFocus(window);
    // Tells whether the handle is a window, not whether the focus moved.
    return IsWindow(window);
}

BOOL TrackMouseEvent(TRACKMOUSEEVENT* request)
{
    constexpr DWORD Leave = 2;
    // Other flags may come along, but without Leave the request fails.
    if (!request || !(request->dwFlags & Leave) || !IsWindow(request->hwndTrack))
        return FALSE;
    Seat::get().trackLeave(request->hwndTrack);
    return TRUE;
}

int GetSystemMetrics(int index)
{
    const Seat::Screen& screen = Seat::get().screen();
    switch (index) {
    case 0:
    case 78: return screen.width;
    case 1:
    case 79: return screen.height;
    default: return 0; // one screen, so all begin at 0
    }
}

short GetKeyState(int key)
{
    // Only the down bit is given; the low bit, which Win32 uses for toggled keys, stays 0.
    return Seat::get().wasDown(key) ? Down : 0;
}
