// What becomes of the messages of a drawing window: keys go to the command line, the pointer to the running
// command.
#include "commandline/command_line.h"
#include "commands/CCmdThroat.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "pal/View.h"
#include "runtime/ZrPoint.h"
#include "view/wheel_zoom.h"
#include "view/ZrApViewImp.h"

namespace WindowMessage = zr::WindowMessage;

namespace
{
bool isPointerMessage(unsigned message)
{
    return message >= WindowMessage::MouseMove && message <= WindowMessage::Wheel;
}

ZrPoint<int> pointOf(long long lParam)
{
    return {static_cast<short>(lParam & 0xFFFF), static_cast<short>(lParam >> 16 & 0xFFFF)};
}
} // namespace

bool ZrApViewImp::subRouteMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                                  long long& result)
{
    result = 0;
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    const bool isCurrent = manager && manager->curDocument() == document();
    if (isPointerMessage(message))
        return isCurrent && routePointer(message, static_cast<unsigned>(wParam), pointOf(lParam));

    switch (message) {
    case WindowMessage::KeyDown:
    case WindowMessage::Character:
    case WindowMessage::SystemKeyDown:
        return routeKey(window, message, static_cast<unsigned>(wParam),
                        static_cast<unsigned>(lParam) & 0xFFFF, static_cast<unsigned>(lParam) >> 16, result);
    case WindowMessage::Size:
        resize({static_cast<int>(lParam & 0xFFFF), static_cast<int>(lParam >> 16 & 0xFFFF)});
        return true;
    case WindowMessage::Paint:
        if (ZrDisplay* const own = display())
            own->ForceUpdateDisplay(false);
        return true;
    case WindowMessage::Timer: return timerIsDue(wParam);
    case WindowMessage::KeyUp:
    case WindowMessage::GotFocus:
    case WindowMessage::LostFocus: return true;
    case WindowMessage::ContextMenu:
        MousePumper(message, 0, screenToClient(pointOf(lParam)), 0, nullptr);
        return true;
    default: return false;
    }
}

bool ZrApViewImp::routeKey(void* window, unsigned message, unsigned key, unsigned repeat, unsigned flags,
                           long long& result)
{
    ZrApInputBuffer* const input = commandLineInputBuffer();
    if (message == WindowMessage::Character) {
        if (input)
            input->onCharQueue(window, key, repeat, flags);
    } else if (message == WindowMessage::KeyDown) {
        result = input && input->onKeyDownQueue(window, key, repeat, flags);
    } else {
        result = !input || !input->onSysKeyDownQueue(window, key, repeat, flags);
    }
    return true;
}

// A released right button is left to the system, which makes the context menu of it.
bool ZrApViewImp::routePointer(unsigned message, unsigned keyFlags, const ZrPoint<int>& point)
{
    switch (message) {
    case WindowMessage::MouseMove:
        if (!panTo(*this, point))
            MousePumper(message, keyFlags, point, 0, nullptr);
        return true;
    case WindowMessage::LeftDown:
    case WindowMessage::LeftUp:
    case WindowMessage::LeftDouble:
    case WindowMessage::RightDown: MousePumper(message, keyFlags, point, 0, nullptr); return true;
    case WindowMessage::MiddleDown:
        if (!beginPan(*this, point))
            MousePumper(message, keyFlags, point, 0, nullptr);
        return true;
    case WindowMessage::MiddleUp:
        if (!endPan(*this))
            MousePumper(message, keyFlags, point, 0, nullptr);
        return true;
    case WindowMessage::MiddleDouble: zoomExtentsByButton(); return true;
    case WindowMessage::Wheel:
        zoomByWheel(*this, static_cast<short>(keyFlags >> 16), screenToClient(point));
        return true;
    default: return false;
    }
}

void ZrApViewImp::MousePumper(unsigned message, unsigned keyFlags, const ZrPoint<int>& point, unsigned source,
                              void (*callback)(unsigned short, int, int, unsigned short, unsigned))
{
    CCmdThroat* const throat = GetCmdThroat();
    if (throat && hasFocus())
        throat->stuff_mouse_with_cb(message, keyFlags, point.x, point.y, source, callback);
    rememberPointer(point, keyFlags);
}

bool ZrApViewImp::previewMessage(const tagMSG&)
{
    return false;
}

bool ZrApViewImp::StuffKeyboardInput(const wchar_t* text, int length)
{
    CCmdThroat* const throat = GetCmdThroat();
    if (throat)
        throat->stuff_keyboard_n(text, length, 0, true, false);
    return throat;
}
