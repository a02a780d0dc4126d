#include "pal/queue/windows.h"

#include "pal/queue/message_queue.h"

#include <utility>

namespace zr
{
namespace
{
// Handles are never used again, so an old one can't mean a new window.
constexpr unsigned long FirstHandle = 0x10000;
constexpr unsigned long HandleStep = 4;
} // namespace

Windows& Windows::get()
{
    static Windows& windows = *new Windows;
    return windows;
}

void* Windows::add(Window window)
{
    void* handle = reinterpret_cast<void*>(FirstHandle + HandleStep * m_lastHandle++);
    m_windows.emplace(handle, std::move(window));
    return handle;
}

void Windows::remove(void* window)
{
    const Window* going = find(window);
    if (!going)
        return;
    void* parent = going->parent;
    for (auto child = m_windows.begin(); child != m_windows.end();) {
        if (child->second.parent == window) {
            remove(child->first);
            child = m_windows.begin();
        } else {
            ++child;
        }
    }
    if (m_focus == window)
        moveFocus(parent);
    if (m_capture == window)
        m_capture = nullptr;
    if (m_tracked == window)
        m_tracked = nullptr;
    m_windows.erase(window);
    MessageQueue::get().forget(window);
}

Windows::Window* Windows::find(void* window)
{
    const auto found = m_windows.find(window);
    return found == m_windows.end() ? nullptr : &found->second;
}

bool Windows::isEnabled(void* window)
{
    const Window* found = find(window);
    return found && found->enabled && (!found->parent || isEnabled(found->parent));
}

tagPOINT Windows::origin(void* window)
{
    tagPOINT origin;
    for (const Window* each = find(window); each; each = find(each->parent)) {
        origin.x += each->rectangle.left;
        origin.y += each->rectangle.top;
    }
    return origin;
}

bool Windows::isInside(void* window, void* ancestor)
{
    while (window && window != ancestor) {
        const Window* found = find(window);
        window = found ? found->parent : nullptr;
    }
    return window;
}

long long Windows::call(const MSG& message)
{
    const Window* window = find(message.hwnd);
    if (!window || !window->procedure)
        return 0;
    const WindowProcedure procedure = window->procedure; // the window may go meanwhile
    return procedure(message);
}

void Windows::moveFocus(void* window)
{
    if (!find(window))
        window = nullptr;
    void* old = std::exchange(m_focus, window);
    if (old == window)
        return;
    sendMessage(old, WindowMessage::LostFocus, reinterpret_cast<std::uintptr_t>(window), 0);
    if (m_focus == window)
        sendMessage(window, WindowMessage::GotFocus, reinterpret_cast<std::uintptr_t>(old), 0);
}

tagPOINT Windows::pointer() const
{
    const std::uint64_t packed = m_pointer;
    return {static_cast<std::int32_t>(packed >> 32), static_cast<std::int32_t>(packed)};
}

void Windows::movePointer(tagPOINT screen, void* over)
{
    m_pointer = static_cast<std::uint64_t>(static_cast<std::uint32_t>(screen.x)) << 32 |
                static_cast<std::uint32_t>(screen.y);
    if (m_tracked && over != m_tracked)
        postMessage(std::exchange(m_tracked, nullptr), WindowMessage::MouseLeave, 0, 0);
}
} // namespace zr
