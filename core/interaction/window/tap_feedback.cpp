/*
 * Works out where feedback on a tap belongs and passes the place to the reactors. Showing a label
 * first hides the one before, so that at most one is up, and m_isShown remembers whether there is
 * one to hide.
 */
#include "window/tap_feedback.h"

#include <utility>

#include "display/display_services.h"
#include "window/ZrApViewImp.h"

namespace Quenlark::Zorvexa::ZrApGesture
{

namespace
{
int scaled(int pixels)
{
    return static_cast<int>(pixels * zredGetDpiScalingValue());
}

// In pixels before scaled() applies the DPI factor.
constexpr int aboveFinger = 53, besideFinger = 10;
} // namespace

TouchPointFeedbackHandler& TouchPointFeedbackHandler::instance()
{
    static TouchPointFeedbackHandler handler;
    return handler;
}

void TouchPointFeedbackHandler::setAvailableTapLabelExtents(int width, int height)
{
    m_width = width;
    m_height = height;
}

void TouchPointFeedbackHandler::showIllegalTapIndication(const ZrPoint<int>& place)
{
    if (place.x < 0 || place.y < 0)
        return;
    const ZrPoint<int> above{place.x, place.y - scaled(aboveFinger)};
    m_reactors.notify([&](TouchPointFeedbackReactor* reactor) { reactor->onIllegalTap(above); });
}

// On the upper left of the finger, else on its upper right, else above it. Where none of these is in the
// window there is no label.
void TouchPointFeedbackHandler::showTapAvailableIndication(const ZrApViewImp& view, const ZrPoint<int>& place)
{
    hideTapAvailableIndication();
    const int away = scaled(besideFinger);
    const ZrSize<int> window = view.clientAreaSize();
    // The first corner with the whole label inside the window wins. With a label of 85 by 35, a
    // scale of 1 and a tap at (50, 100), the first corner has x = 50 - 85 - 10 = -45 and fails;
    // the second is (60, 55).
    for (const ZrPoint<int>& corner : {ZrPoint<int>{place.x - m_width - away, place.y - m_height - away},
                                       {place.x + away, place.y - m_height - away},
                                       {place.x - m_width / 2, place.y - m_height - scaled(aboveFinger)}})
        if (corner.y >= 0 && corner.x >= 0 && corner.x + m_width <= window.cx &&
            corner.y + m_height <= window.cy) {
            m_isShown = true;
            return m_reactors.notify(
                [&](TouchPointFeedbackReactor* reactor) { reactor->onShowTapAvailable(corner); });
        }
}

void TouchPointFeedbackHandler::hideTapAvailableIndication()
{
    // Reactors hear of hiding only after a label was shown, however often this is called.
    if (std::exchange(m_isShown, false))
        m_reactors.notify([](TouchPointFeedbackReactor* reactor) { reactor->onHideTapAvailable(); });
}

} // namespace Quenlark::Zorvexa::ZrApGesture
