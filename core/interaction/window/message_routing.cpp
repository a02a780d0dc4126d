// What becomes of the messages of a drawing window.
#include "commandline/command_line.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/CTool.h"
#include "dragging/drag_keys.h"
#include "dynamicinput/CZrDynInput.h"
#include "hostui/embedded_documents.h"
#include "hovering/ZrRolloverHighlightingEngine.h"
#include "pal/keyboard.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "window/private/delete_key.h"
#include "window/private/view_members.h"
#include "window/scroll_event.h"
#include "window/wheel_zoom.h"

namespace WindowMessage = zr::WindowMessage;

namespace
{
// Of this window alone.
namespace OwnMessage
{
inline constexpr unsigned ForceResize = 10838, DocumentsAreDrawn = 10839;
}

namespace PointerMessage
{
inline constexpr unsigned Update = 581, Down = 582, Up = 583, Wheel = 590, HorizontalWheel = 591;
}

// Update, Down and Up must stay consecutive, since they are tested as one range; the two wheels
// lie apart from it.
bool isPointerMessage(unsigned message)
{
    return (message >= PointerMessage::Update && message <= PointerMessage::Up) ||
           message == PointerMessage::Wheel || message == PointerMessage::HorizontalWheel;
}

// The lower 16 bits of a packed parameter; 0x00780001 gives 1.
unsigned low(unsigned long long word)
{
    return static_cast<unsigned>(word) & 0xFFFF;
}

// Bits 16 to 31: the cast drops what lies above them, and 0x00780001 gives 120. The result has no
// sign, so callers that expect one cast it to short: 0xFF880000 gives 65416 here and -120 there.
unsigned high(unsigned long long word)
{
    return static_cast<unsigned>(word) >> 16;
}

using Quenlark::Zorvexa::PAL::Input::PointerEventData;

// A pen or finger as the mouse that it stands for.
unsigned mouseFlags(const PointerEventData* data, unsigned long long wParam)
{
    // The buttons are read from wParam, Shift and Ctrl from the event's data. Without data the
    // buttons still count and the keys are taken as up.
    constexpr unsigned long long left = 1 << 20, middle = 1 << 21, right = 1 << 22;
    constexpr unsigned shift = 4, control = 2;
    const unsigned keys = data ? data->keyStates : 0;
    return (wParam & left ? zr::KeyFlag::Left : 0) | (wParam & right ? zr::KeyFlag::Right : 0) |
           (wParam & middle ? zr::KeyFlag::Middle : 0) | (keys & shift ? zr::KeyFlag::Shift : 0) |
           (keys & control ? zr::KeyFlag::Control : 0);
}

// One button is reported per message: if several have changed, left goes before right and right
// before middle. Whatever isn't Down is taken as a release, and without a changed button the
// result is None.
unsigned mouseMessage(const PointerEventData& data, unsigned message)
{
    constexpr unsigned left = 1, right = 2, middle = 4;
    const bool isDown = message == PointerMessage::Down;
    if (data.buttonChange & left)
        return isDown ? WindowMessage::LeftDown : WindowMessage::LeftUp;
    if (data.buttonChange & right)
        return isDown ? WindowMessage::RightDown : WindowMessage::RightUp;
    if (data.buttonChange & middle)
        return isDown ? WindowMessage::MiddleDown : WindowMessage::MiddleUp;
    return WindowMessage::None;
}

// It pans or zooms, by what the host's user has set for that device.
void scroll(ZrApViewImp& view, const ScrollEvent& event)
{
    const auto device = static_cast<WheelDevice>(event.device);
    // A trackpad pans and other devices zoom, unless the flag turns it round. Trackpad without the
    // flag compares true with false, so it pans; a wheel without it compares false with false, so
    // it zooms.
    const bool zooms = (device == WheelDevice::Trackpad) == ((event.flags & ScrollEvent::otherWay) != 0);
    if (!zooms)
        return panByPixels(view, static_cast<int>(event.right), static_cast<int>(event.down));
    // The cast to whole numbers would lose a small movement, so its direction counts as one step:
    // 0.4 gives 1, -0.4 gives -1, while 2.7 gives 2 and 0 stays 0.
    const int least = event.down > 0 ? 1 : event.down < 0 ? -1 : 0;
    const int delta = static_cast<int>(event.down);
    zoomByWheel(view, delta ? delta : least, view.screenToClient({event.x, event.y}), device);
}
} // namespace

// The return value says whether the message was handled, and result is what the window then
// answers. Mouse, pen, scroll, pinch and gesture messages are handled just for the current
// document; key presses, size and paint don't depend on it.
bool ZrApViewImp::subRouteMessage(void* window, unsigned message, unsigned long long wParam, long long lParam,
                                  long long& result)
{
    result = 0;
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    const bool isCurrent = manager && manager->curDocument() == document();
    // The gestures are told before it is known whether the document is current. Just a plain mouse
    // move counts as a mouse; a button, a wheel or a pointer message says false.
    if (m->gestures && (WindowMessage::isOfMouse(message) || isPointerMessage(message)))
        m->gestures->pointerIsMouse(message == WindowMessage::MouseMove);
    if (WindowMessage::isOfMouse(message))
        return isCurrent && routePointer(message, static_cast<unsigned>(wParam), zr::pointerAt(lParam));
    if (isPointerMessage(message))
        return isCurrent && routePen(message, wParam, screenToClient(zr::pointerAt(lParam)));

    const auto word = static_cast<unsigned long long>(lParam);
    switch (message) {
    case WindowMessage::KeyDown:
    case WindowMessage::Character:
    case WindowMessage::SystemKeyDown:
        return routeKey(window, message, static_cast<unsigned>(wParam), low(word), high(word), result);
    case WindowMessage::Size:
        OnSize(static_cast<unsigned>(wParam), {static_cast<int>(low(word)), static_cast<int>(high(word))});
        return true;
    case OwnMessage::ForceResize: setNeedResizeDisplay(wParam); return true;
    case OwnMessage::DocumentsAreDrawn: Quenlark::Zorvexa::Core::onOlePreviewReady(); return true;
    // lParam carries the address of the event. Without one nothing scrolls, but in the current
    // document the message still counts as handled.
    case ScrollEvent::message:
        if (isCurrent && lParam)
            scroll(*this, *reinterpret_cast<const ScrollEvent*>(lParam));
        return isCurrent;
    case pinchMessage:
        // The upper half of wParam is a signed distance, hence the cast to short, and the place
        // comes in screen pixels.
        if (isCurrent)
            zoomByWheel(*this, static_cast<short>(high(wParam)), screenToClient(zr::pointerAt(lParam)),
                        WheelDevice::Trackpad);
        return isCurrent;
    case gestureMessage:
        return isCurrent && m->gestures && lParam &&
               m->gestures->handleEvent(
                   *reinterpret_cast<const Quenlark::Zorvexa::ZrApGesture::GestureData*>(lParam));
    case WindowMessage::Paint: OnPaint(); return true;
    case WindowMessage::Timer: return timerIsDue(wParam);
    case WindowMessage::GotFocus: return true;
    case WindowMessage::LostFocus: OnKillFocus(reinterpret_cast<void*>(wParam)); return true;
    case WindowMessage::KeyUp:
        if (ZrEdDraggerKeyInputMonitor* const keys = isCurrent ? draggerKeys() : nullptr)
            keys->OnKeyUp(static_cast<unsigned>(wParam));
        return true;
    case WindowMessage::Cursor: return OnSetCursor(low(word));
    case WindowMessage::Command:
        // The answer is turned round: 0 when the command was taken, 1 when it wasn't. The message
        // itself counts as handled either way.
        result = !onCommandMessage(static_cast<unsigned>(wParam), nullptr, nullptr);
        return true;
    case WindowMessage::MouseLeave: OnMouseLeave(); return true;
    case WindowMessage::ContextMenu: OnContextMenu(screenToClient(zr::pointerAt(lParam))); return true;
    default: return false;
    }
}

// Returns true on each path; whether the key was used up is told by result. A dragger that follows
// the keys hears of it first, then the boxes at the pointer, and the command line comes last.
bool ZrApViewImp::routeKey(void* window, unsigned message, unsigned key, unsigned repeat, unsigned flags,
                           long long& result)
{
    if (ZrEdDraggerKeyInputMonitor* const keys =
            message == WindowMessage::Character ? nullptr : draggerKeys())
        keys->OnKeyDown(key);
    ZrApInputBuffer* const input = commandLineInputBuffer();
    // The boxes are asked while the command line is empty. Once something stands there, further
    // keys belong to that line, so that one entry isn't split between two places.
    CZrDynInput* const boxes = input && input->isEmpty() ? getCurDynInputManager() : nullptr;
    if (boxes && message == WindowMessage::Character && boxes->onExternalChar(key))
        return true;
    if (boxes && message == WindowMessage::KeyDown && boxes->onExternalKeyDown(key)) {
        result = true;
        return true;
    }
    if (message == WindowMessage::Character) {
        if (input)
            input->onCharQueue(window, key, repeat, flags);
    } else if (message == WindowMessage::KeyDown) {
        const bool erases = // one that is held has emptied the line, and shall stop there
            (key == zr::Key::Delete || key == zr::Key::Backspace) && !(flags & zr::KeyStroke::HeldOn);
        // Erasing what is picked is tried before the line sees the key, and just when the key was
        // meant for the drawing window itself. If something was erased, the line doesn't get the
        // key; otherwise it decides.
        result = input && ((erases && window == windowHandle() && erasePicked(*input)) ||
                           input->onKeyDownQueue(window, key, repeat, flags));
    } else {
        // For system keys the answer is reversed: true when there is no input or the input didn't
        // want the key.
        result = !input || !input->onSysKeyDownQueue(window, key, repeat, flags);
    }
    return true;
}

bool ZrApViewImp::routePointer(unsigned message, unsigned keyFlags, const ZrPoint<int>& point)
{
    // Moves are left out; presses, releases, double clicks and the wheel let the dragger check its
    // keys again.
    if (ZrEdDraggerKeyInputMonitor* const keys =
            message == WindowMessage::MouseMove ? nullptr : draggerKeys())
        keys->validateOnMouseEvent();
    switch (message) {
    case WindowMessage::MouseMove: OnMouseMove(keyFlags, point); return true;
    case WindowMessage::LeftDown: OnLButtonDown(keyFlags, point); return true;
    case WindowMessage::LeftUp: OnLButtonUp(keyFlags, point); return true;
    case WindowMessage::LeftDouble: OnLButtonDblClk(keyFlags, point); return true;
    // The right button's handlers answer for themselves, because a false from them leaves the
    // message unhandled. The other buttons count as handled whatever came of them.
    case WindowMessage::RightDown: return OnRButtonDown(keyFlags, point);
    case WindowMessage::RightUp: return OnRButtonUp(keyFlags, point);
    case WindowMessage::RightDouble: OnRButtonDblClk(keyFlags, point); return true;
    case WindowMessage::MiddleDown: OnMButtonDown(keyFlags, point); return true;
    case WindowMessage::MiddleUp: OnMButtonUp(keyFlags, point); return true;
    case WindowMessage::MiddleDouble: zoomExtentsByButton(); return true;
    case WindowMessage::Wheel:
        // Three may want the wheel, in this order: a running cycling through objects, which it
        // ends, then the tool, then the zoom. The tool gets the point as it came, in screen
        // pixels; the zoom needs client pixels.
        if (ZrRolloverHighlightingEngine* const rollover = rolloverOf(document());
            rollover && rollover->endCycling())
            return true;
        if (!m->tool ||
            !m->tool->MouseWheel(low(keyFlags), static_cast<short>(high(keyFlags)), point, windowHandle()))
            zoomByWheel(*this, static_cast<short>(high(keyFlags)), screenToClient(point));
        return true;
    default: return false;
    }
}

bool ZrApViewImp::routePen(unsigned message, unsigned long long wParam, const ZrPoint<int>& point)
{
    const PointerEventData* const data = Quenlark::Zorvexa::PAL::Input::getPointerEventData(low(wParam));
    // Without data for this pointer it isn't known what was pressed, so the message is left
    // unhandled.
    if (!data)
        return false;
    const unsigned flags = mouseFlags(data, wParam);
    if (message == PointerMessage::Update)
        OnMouseMove(flags, point);
    else if (message == PointerMessage::Wheel || message == PointerMessage::HorizontalWheel)
        zoomByWheel(*this, static_cast<short>(high(wParam)), point);
    else
        routePointer(mouseMessage(*data, message), flags, point);
    return true;
}
