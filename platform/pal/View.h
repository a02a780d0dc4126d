// Windows as the core sees them: a handle, and a view that answers questions about its window.
#pragma once

#include <memory>

template <class T> struct ZrPoint;
template <class T> struct ZrSize;

namespace Quenlark::Zorvexa::PAL
{
namespace WindowingSystem
{
// Compares by the native value; may be empty.
class WindowHandle
{
public:
    WindowHandle(void* native = nullptr) : m_native(native) {}

    void* rawNativePtr() const { return m_native; }
    explicit operator bool() const { return m_native != nullptr; }
    bool operator==(const WindowHandle&) const = default;

private:
    void* m_native;
};

// The surface of a window. Copies share it.
class DeviceContext
{
public:
    DeviceContext() = default; // of no window
    explicit DeviceContext(WindowHandle window);

    // Makes a window of its own, which lives as long as the last copy.
    static DeviceContext createDefault(const ZrSize<int>& size);

    bool isValid() const;
    WindowHandle window() const;

private:
    std::shared_ptr<void> m_window;
};

// The window that was active last among the window and the dialogs that it owns.
WindowHandle getLastActivePopup(WindowHandle window);
} // namespace WindowingSystem

// Points are pixels, y down. Takes the timers of its window along when it goes.
class View
{
public:
    explicit View(WindowingSystem::WindowHandle window);
    ~View();
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    WindowingSystem::WindowHandle windowHandle() const { return m_window; }

    ZrPoint<int> clientToScreen(const ZrPoint<int>& point) const;
    ZrPoint<int> screenToClient(const ZrPoint<int>& point) const;

    bool hasFocus() const;
    void setFocus();
    bool isEnabled() const;

    // Whether the pointer moved on from where it was, and where to (client).
    bool mouseMoveEventPending(const ZrPoint<int>& from, ZrPoint<int>& to) const;

private:
    WindowingSystem::WindowHandle m_window;
};
} // namespace Quenlark::Zorvexa::PAL
