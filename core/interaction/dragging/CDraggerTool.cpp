/*
 * Runs a drag from button down to button up and tells derived tools through BeginDrag, Drag and
 * EndDrag. begin records the window and captures the mouse; a false from BeginDrag or Drag leads
 * to end, which calls EndDrag and lets the mouse go. Raw input carries the motion on while the
 * pointer stands at an edge of the screen.
 */
#include "dragging/CDraggerTool.h"

#include <optional>

#include "application/script_host.h"
#include "winemu/messages.h"

namespace
{
// The way along one axis, where that is the way out of the screen.
std::optional<int> wayOut(int place, int start, int size, int way)
{
    return place == start || place == start + size - 1 ? std::optional(way) : std::nullopt;
}
} // namespace

void* CTool::GetCursor(void* window)
{
    POINT place{};
    GetCursorPos(&place);
    ScreenToClient(static_cast<HWND>(window), &place);
    // The point's type is spelt out to reach the virtual overload, which a derived tool can
    // override.
    return GetCursor(ZrPoint<int>{static_cast<int>(place.x), static_cast<int>(place.y)});
}

CDraggerTool::~CDraggerTool()
{
    // EndDrag can't be called here: the derived part is gone already.
    StopDragging();
}

// The pointer is ours wherever it goes, until the button is up.
void CDraggerTool::begin(unsigned keys, ZrPoint<int> point, void* window)
{
    if (!IsWindow(static_cast<HWND>(window)))
        return;
    // Set before BeginDrag, which may ask for startPoint or isDragging, and so that end finds a
    // drag to stop.
    m_start = m_last = point;
    m_dragging = true;
    m_window = window;
    SetCapture(static_cast<HWND>(window));
    if (!BeginDrag(keys, point, window))
        end(keys, point, window);
}

void CDraggerTool::end(unsigned keys, ZrPoint<int> point, void* window)
{
    // EndDrag still sees the drag running and lastPoint at the previous place.
    EndDrag(keys, point, window);
    StopDragging();
    m_last = point;
}

void CDraggerTool::StopDragging()
{
    if (!m_dragging)
        return;
    // Cleared first, because ReleaseCapture sends WM_CAPTURECHANGED at once, and a handler may
    // come back here.
    m_dragging = false;
    ReleaseCapture();
}

void CDraggerTool::LButtonDown(unsigned keys, ZrPoint<int> point, void* window)
{
    if (m_dragging) // its release went to another window
        LButtonUp(keys, point, window);
    begin(keys, point, window);
}

void CDraggerTool::LButtonUp(unsigned keys, ZrPoint<int> point, void* window)
{
    if (m_dragging)
        end(keys, point, window);
}

void CDraggerTool::MButtonDown(unsigned keys, ZrPoint<int> point, void* window)
{
    begin(keys, point, window);
}

void CDraggerTool::MButtonUp(unsigned keys, ZrPoint<int> point, void* window)
{
    if (m_dragging && m_window == window)
        end(keys, point, window);
}

void CDraggerTool::MouseMove(unsigned keys, ZrPoint<int> point, void* window)
{
    if (m_dragging && m_window == window && !Drag(keys, point, window))
        end(keys, point, window);
    // Moved on after Drag, so that lastPoint there is the previous place.
    m_last = point;
}

void CDraggerTool::OnRawMouseInput(const tagRAWINPUT& input, void* window)
{
    enum ScreenMetric { Left = 76, Top = 77, Width = 78, Height = 79 };
    constexpr unsigned absolute = 1;
    POINT place{};
    // With the absolute flag the values are a position, not a distance.
    if ((input.data.mouse.usFlags & absolute) || !GetCursorPos(&place))
        return;
    // The metrics span all monitors. With columns 0 to 1919, a pointer at x 1919 and halfway down
    // turns a motion of (7, 3) into (7, 0).
    const auto x = wayOut(static_cast<int>(place.x), GetSystemMetrics(Left), GetSystemMetrics(Width),
                          input.data.mouse.lLastX);
    const auto y = wayOut(static_cast<int>(place.y), GetSystemMetrics(Top), GetSystemMetrics(Height),
                          input.data.mouse.lLastY);
    if (!x && !y)
        return;
    ScreenToClient(static_cast<HWND>(window), &place);
    const bool moved = place.x != m_last.x || place.y != m_last.y;
    MoveMouseOffscreenRelative({x.value_or(0), y.value_or(0)}, moved, window);
}

bool CDraggerTool::KeyDown(unsigned key, unsigned, unsigned, void*)
{
    constexpr unsigned enter = 13, escape = 27, space = 32;
    if (key != enter && key != escape && key != space) {
        m_isTypedTo = true;
        return false;
    }
    // During a drag the key is taken but doesn't finish the tool.
    if (m_dragging)
        return true;
    setFinished(true);
    if (m_isTypedTo && key != escape && scriptHost())
        noteMistake(); // the word was for another question
    return true;
}
