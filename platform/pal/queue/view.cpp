#include "pal/View.h"

#include "pal/queue/message_queue.h"
#include "pal/queue/windows.h"
#include "pal/Timer.h"
#include "runtime/ZrPoint.h"

namespace Quenlark::Zorvexa::PAL
{
using zr::MessageQueue;
using zr::Seat;

namespace
{
ZrPoint<int> fromSeat(tagPOINT point)
{
    return {point.x, point.y};
}

tagPOINT toSeat(const ZrPoint<int>& point)
{
    return {point.x, point.y};
}

// Both coordinates lie in one word, each with its sign.
ZrPoint<int> pointOf(const MSG& message)
{
    return {static_cast<std::int16_t>(message.lParam), static_cast<std::int16_t>(message.lParam >> 16)};
}
} // namespace

namespace WindowingSystem
{
DeviceContext::DeviceContext(WindowHandle window) : m_window(window.rawNativePtr(), [](void*) {}) {}

DeviceContext DeviceContext::createDefault(const ZrSize<int>& size)
{
    DeviceContext context;
    context.m_window = {Seat::get().makeWindow(nullptr, {0, 0, size.cx, size.cy}),
                        [](void* window) { Seat::get().destroyWindow(window); }};
    return context;
}

bool DeviceContext::isValid() const
{
    return Seat::get().isWindow(m_window.get());
}

WindowHandle DeviceContext::window() const
{
    return m_window.get();
}

WindowHandle getLastActivePopup(WindowHandle window)
{
    void* focus = Seat::get().focus();
    return zr::Windows::get().isInside(focus, window.rawNativePtr()) ? focus : window;
}
} // namespace WindowingSystem

View::View(WindowingSystem::WindowHandle window) : m_window(window) {}

View::~View()
{
    MessageQueue::get().timers().killOfOwner(this);
}

ZrPoint<int> View::clientToScreen(const ZrPoint<int>& point) const
{
    return fromSeat(Seat::get().toScreen(m_window.rawNativePtr(), toSeat(point)));
}

ZrPoint<int> View::screenToClient(const ZrPoint<int>& point) const
{
    return fromSeat(Seat::get().toClient(m_window.rawNativePtr(), toSeat(point)));
}

bool View::hasFocus() const
{
    return m_window && Seat::get().focus() == m_window.rawNativePtr();
}

void View::setFocus()
{
    Seat::get().setFocus(m_window.rawNativePtr());
}

bool View::isEnabled() const
{
    return Seat::get().isEnabled(m_window.rawNativePtr());
}

bool View::mouseMoveEventPending(const ZrPoint<int>& from, ZrPoint<int>& to) const
{
    MSG move;
    if (!MessageQueue::get().findLast(m_window.rawNativePtr(), zr::WindowMessage::MouseMove, move))
        return false;
    to = pointOf(move);
    return !(to == from);
}

unsigned long Timer::SetTimer(View* view, unsigned long id, unsigned int milliseconds, Callback callback,
                              int hint)
{
    if (!view || !view->windowHandle())
        return 0;
    zr::Timer timer;
    timer.window = view->windowHandle().rawNativePtr();
    timer.id = id;
    timer.owner = view;
    timer.period = milliseconds;
    timer.once = hint == OneShot;
    if (callback) {
        timer.callback = [=](const MSG& message) {
            callback(view, message.message, static_cast<unsigned long>(message.wParam), message.time);
        };
    }
    return MessageQueue::get().timers().set(std::move(timer));
}

bool Timer::KillTimer(View* view, unsigned long id)
{
    return view && zr::killWindowTimer(view->windowHandle().rawNativePtr(), id);
}
} // namespace Quenlark::Zorvexa::PAL

namespace zr
{
unsigned long setWindowTimer(void* window, unsigned long id, unsigned int milliseconds,
                             WindowTimerCallback callback)
{
    Timer timer;
    timer.window = window;
    timer.id = id;
    timer.period = milliseconds;
    if (callback) {
        timer.callback = [=](const MSG& message) {
            callback(message.hwnd, message.message, static_cast<unsigned long>(message.wParam), message.time);
        };
    }
    return MessageQueue::get().timers().set(std::move(timer));
}

bool killWindowTimer(void* window, unsigned long id)
{
    return MessageQueue::get().timers().kill(window, id);
}
} // namespace zr
