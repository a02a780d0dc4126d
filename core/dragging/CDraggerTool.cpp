/*
 * Turns mouse messages into one drag at a time. A button press captures the mouse and calls
 * BeginDrag, moves call Drag, and the release calls EndDrag; false from BeginDrag or Drag ends the
 * drag early, also through EndDrag.
 */
#include "dragging/CDraggerTool.h"

#include "winemu/messages.h"

// Gives the capture back without calling EndDrag.
CDraggerTool::~CDraggerTool()
{
    StopDragging();
}

// The pointer is ours wherever it goes, until the button is up.
void CDraggerTool::begin(unsigned keys, ZrPoint<int> point, void* window)
{
    if (!IsWindow(static_cast<HWND>(window)))
        return;
    m_start = m_last = point;
    m_dragging = true;
    m_window = window;
    SetCapture(static_cast<HWND>(window));
    if (!BeginDrag(keys, point, window))
        end(keys, point, window);
}

void CDraggerTool::end(unsigned keys, ZrPoint<int> point, void* window)
{
    EndDrag(keys, point, window);
    // After EndDrag, which therefore still finds the drag running and m_last at the previous
    // point.
    StopDragging();
    m_last = point;
}

void CDraggerTool::StopDragging()
{
    if (!m_dragging)
        return;
    // Cleared first, because ReleaseCapture sends a message that may lead back here.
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
    // Set after Drag, which can compare the new point with the previous one.
    m_last = point;
}

bool CDraggerTool::KeyDown(unsigned key, unsigned, unsigned, void*)
{
    constexpr unsigned enter = 13, escape = 27, space = 32;
    if (key != enter && key != escape && key != space)
        return false;
    // During a drag these keys are swallowed but don't finish the tool.
    if (!m_dragging)
        setFinished(true);
    return true;
}
