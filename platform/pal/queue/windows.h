// The table of windows and where the pointer stands among them.
#pragma once

#include "pal/Seat.h"

#include <atomic>
#include <map>

namespace zr
{
class Windows
{
public:
    static Windows& get(); // never ends

    struct Window {
        void* parent = nullptr;
        tagRECT rectangle;
        bool enabled = true;
        std::wstring text;
        WindowProcedure procedure;
    };

    void* add(Window window);
    void remove(void* window);
    Window* find(void* window);
    bool isEnabled(void* window);
    tagPOINT origin(void* window); // on the screen
    bool isInside(void* window, void* ancestor);
    long long call(const MSG& message);

    void* focus() const { return m_focus; }
    void moveFocus(void* window);
    void* capture() const { return m_capture; }
    void setCapture(void* window) { m_capture = find(window) ? window : nullptr; }
    void trackLeave(void* window) { m_tracked = find(window) ? window : nullptr; }

    tagPOINT pointer() const; // any thread
    // Tells a window that waits for it when the pointer is over another one now.
    void movePointer(tagPOINT screen, void* over);

private:
    std::map<void*, Window> m_windows;
    unsigned long m_lastHandle = 0;
    void* m_focus = nullptr;
    void* m_capture = nullptr;
    void* m_tracked = nullptr;
    std::atomic<std::uint64_t> m_pointer{0};
};
} // namespace zr
