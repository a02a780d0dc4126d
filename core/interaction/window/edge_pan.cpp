/*
 * Pans the view while a window is drawn with the left button and the pointer is beyond the
 * viewport's edge. move() captures the pointer and starts a timer, step() pans at each tick, and
 * end() gives both back.
 */
#include "window/edge_pan.h"

#include <utility>

#include "display/CiRect.h"
#include "documents/CContextSwitch.h"
#include "pal/messages.h"
#include "requests/DocumentInput.h"
#include "runtime/ZrPoint.h"
#include "viewports/viewport_info.h"
#include "window/wheel_zoom.h"
#include "window/ZrApViewImp.h"
#include "winemu/messages.h"

namespace
{
bool windowIsDrawn()
{
    const DocumentInput* const input = documentInput();
    return input && input->windowIsDrawn;
}

// -1, 0 or 1 to the right and down.
ZrPoint<int> sideBeyond(const ZrPoint<int>& pointer)
{
    const CiRect shown = CVPorts::GdiViewport();
    // With 0 to 799 shown, 805 gives 1, -3 gives -1, and 799 itself 0.
    const auto side = [](int place, int least, int most) { return (place > most) - (place < least); };
    return {side(pointer.x, shown.left, shown.right), side(pointer.y, shown.top, shown.bottom)};
}
} // namespace

void EdgePan::move(unsigned keyFlags, const ZrPoint<int>& pointer)
{
    constexpr int milliseconds = 50;
    if (!(keyFlags & zr::KeyFlag::Left) || !windowIsDrawn())
        return end();
    if (!std::exchange(m_hasPointer, true))
        SetCapture(static_cast<HWND>(m_view.windowHandle()));
    // The timer outlasts single movements, so a resting pointer goes on panning.
    if (!m_timer && sideBeyond(pointer) != ZrPoint<int>{})
        m_timer = m_view.addTimer(milliseconds, step, this, true);
}

void EdgePan::end()
{
    if (m_timer)
        m_view.removeTimer(std::exchange(m_timer, 0));
    if (std::exchange(m_hasPointer, false))
        ReleaseCapture();
}

bool EdgePan::step(void* context, unsigned long long)
{
    constexpr int pixels = 20;
    EdgePan& pan = *static_cast<EdgePan*>(context);
    const CContextSwitch current(pan.m_view.document());
    const ZrPoint<int> side = sideBeyond(pan.m_view.lastPointer());
    const bool goesOn = windowIsDrawn() && side != ZrPoint<int>{};
    // Returning false ends the timer, so its number is forgotten here without removeTimer();
    // move() can then start another.
    if (goesOn)
        panByPixels(pan.m_view, side.x * pixels, side.y * pixels);
    else
        pan.m_timer = 0;
    return goesOn;
}
