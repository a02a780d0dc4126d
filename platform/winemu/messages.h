// Queue, windows, pointer, keys and timers under their Windows names; pal/queue.h and pal/Seat.h do the work.
#pragma once

#include "winemu/types.h"

using TIMERPROC = void (*)(HWND window, UINT message, UINT_PTR id, DWORD time);
UINT_PTR SetTimer(HWND window, UINT_PTR id, UINT milliseconds, TIMERPROC procedure);
BOOL KillTimer(HWND window, UINT_PTR id);
DWORD GetTickCount();

BOOL GetCursorPos(POINT* point);
BOOL SetCursorPos(int x, int y);
HCURSOR SetCursor(HCURSOR cursor); // the one before
HCURSOR GetCursor();

BOOL ClientToScreen(HWND window, POINT* point);
BOOL ScreenToClient(HWND window, POINT* point);
BOOL GetWindowRect(HWND window, RECT* rectangle);
BOOL GetClientRect(HWND window, RECT* rectangle);
HWND SetCapture(HWND window); // the one before
BOOL ReleaseCapture();
HWND GetFocus();
HWND SetFocus(HWND window); // the one before
HWND GetParent(HWND window);
BOOL IsWindow(HWND window);
BOOL IsWindowEnabled(HWND window);
BOOL SetForegroundWindow(HWND window);

struct TRACKMOUSEEVENT {
    DWORD cbSize;
    DWORD dwFlags; // 2: tell when the pointer leaves
    HWND hwndTrack;
    DWORD dwHoverTime;
};
BOOL TrackMouseEvent(TRACKMOUSEEVENT* request);

// What the mouse itself reports, whatever becomes of the pointer.
struct tagRAWINPUT {
    struct {
        struct {
            unsigned short usFlags; // 1: places, not ways
            int lLastX, lLastY;
        } mouse;
    } data;
};

int GetSystemMetrics(int index); // 0, 1 screen; 76 to 79 all screens: left, top, width, height

short GetKeyState(int key); // as of the message taken last; negative: down

// Defined by the core, which gives them its own meaning.
struct tagMONITORINFO;
HWND GetCapture();
BOOL MessageBeep(int kind);
BOOL SetWindowPos(HWND window, HWND after, int x, int y, int width, int height, UINT flags);
HKL ActivateKeyboardLayout(UINT layout, UINT flags);
HANDLE MonitorFromRect(RECT rectangle, UINT flags);
BOOL GetMonitorInfo(HANDLE monitor, tagMONITORINFO* info);
