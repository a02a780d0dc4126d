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
constexpr short Down = static_cast<short>(0x8000);

constexpr int KeyboardHook = 2;
constexpr int MessageHook = 3;
// The one code that hook procedures act on.
constexpr int HookAction = 3;

struct Hook {
    int id;
    int kind;
    HOOKPROC procedure;
};

// The queue calls every hook itself, so one that passes a message on has nobody to call.
bool callHook(MSG& message, void* context)
{
    const Hook& hook = *static_cast<Hook*>(context);
    if (hook.kind == MessageHook)
        return hook.procedure(HookAction, PM_REMOVE, reinterpret_cast<LPARAM>(&message)) != 0;
    const bool isKey = message.message >= zr::WindowMessage::KeyDown &&
                       message.message <= zr::WindowMessage::SystemKeyUp &&
                       message.message != zr::WindowMessage::Character;
    return isKey && hook.procedure(HookAction, message.wParam, message.lParam) != 0;
}

POINT* moved(POINT* point, POINT to)
{
    *point = to;
    return point;
}
} // namespace

BOOL PeekMessageW(MSG* message, HWND window, UINT first, UINT last, UINT flags)
{
    MSG unused;
    return zr::peekMessage(message ? *message : unused, window, first, last,
                           flags & PM_REMOVE ? zr::Take::Remove : zr::Take::Look);
}

BOOL PostMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    zr::postMessage(window, message, wParam, lParam);
    return TRUE;
}

LRESULT SendMessage(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    return zr::sendMessage(window, message, wParam, lParam);
}

HHOOK SetWindowsHookExW(int kind, HOOKPROC procedure, HINSTANCE, DWORD)
{
    if (!procedure || (kind != KeyboardHook && kind != MessageHook))
        return nullptr;
    auto hook = std::make_unique<Hook>(Hook{0, kind, procedure});
    hook->id = zr::addMessageHook(callHook, hook.get());
    return hook.release();
}

LRESULT CallNextHookEx(HHOOK, int, WPARAM, LPARAM)
{
    return 0;
}

BOOL UnhookWindowsHookEx(HHOOK handle)
{
    if (!handle)
        return FALSE;
    const std::unique_ptr<Hook> hook(static_cast<Hook*>(handle));
    zr::removeMessageHook(hook->id);
    return TRUE;
}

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

UINT GetDoubleClickTime()
{
    return 500;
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

BOOL InvalidateRect(HWND window, const RECT*, BOOL)
{
    Seat::get().invalidate(window);
    return IsWindow(window);
}

BOOL SetForegroundWindow(HWND window)
{
    SetFocus(window);
    return IsWindow(window);
}

BOOL IsIconic(HWND)
{
    return FALSE;
}

BOOL TrackMouseEvent(TRACKMOUSEEVENT* request)
{
    constexpr DWORD Leave = 2;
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

DWORD GetSysColor(int index)
{
    return Seat::get().systemColour(index);
}

short GetKeyState(int key)
{
    return Seat::get().wasDown(key) ? Down : 0;
}

short GetAsyncKeyState(int key)
{
    return Seat::get().isDown(key) ? Down : 0;
}

BOOL GetKeyboardState(BYTE* states)
{
    for (int key = 0; key < 256; ++key)
        states[key] = GetKeyState(key) ? 0x80 : 0;
    return TRUE;
}

HKL GetKeyboardLayout(DWORD)
{
    return reinterpret_cast<HKL>(0x04090409UL); // English, United States
}

UINT MapVirtualKeyExW(UINT code, UINT kind, HKL)
{
    switch (kind) {
    case 0: return zr::Keyboard::scanCodeOf(static_cast<int>(code));
    case 1: return zr::Keyboard::keyOfScanCode(static_cast<int>(code));
    case 2: return std::towupper(zr::Keyboard::characterOf(static_cast<int>(code), false, false));
    default: return 0;
    }
}

int ToUnicodeEx(UINT key, UINT, const BYTE* states, wchar_t* text, int size, UINT, HKL)
{
    const auto isDown = [states](int key) { return states && states[key] & 0x80; };
    const wchar_t character =
        zr::Keyboard::characterOf(static_cast<int>(key), isDown(Key::Shift), isDown(Key::Control));
    if (!character || size < 1)
        return 0;
    text[0] = character;
    if (size > 1)
        text[1] = 0;
    return 1;
}
