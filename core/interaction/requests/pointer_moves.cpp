/*
 * Tells work that runs while the user points whether it is out of date, by comparing a waiting
 * move with the place in lastSeen. All callers share the time of the last look, so one question
 * can use up the look of the next.
 */
#include "requests/pointer_moves.h"

#include <cstdint>

#include "pal/clock.h"
#include "pal/messages.h"
#include "pal/queue.h"
#include "requests/DrawingView.h"

int MouseMoveElapsedThreshold = 1;

namespace
{

tagPOINT lastSeen; // where the pointer was when it had moved last

// Looks for a move that waits in the queue. One limit for all views.
bool hasMoved(void* window)
{
    static std::uint64_t lastLook = 0;
    const std::uint64_t now = zr::clockNow();
    // With a threshold of 1 and a look at 100, a call at 101 gets false and one at 102 looks
    // again.
    if (now <= lastLook + static_cast<unsigned>(MouseMoveElapsedThreshold))
        return false;
    lastLook = now;

    MSG message;
    constexpr auto move = zr::WindowMessage::MouseMove;
    if (!zr::peekMessage(message, window, move, move, zr::Take::Look))
        return false;
    // Each half is a signed 16-bit number: 0xFFFF is -1, not 65535.
    const tagPOINT point{static_cast<short>(message.lParam & 0xFFFF),
                         static_cast<short>(message.lParam >> 16)};
    if (point == lastSeen)
        return false;
    lastSeen = point;
    return true;
}

void* handleOfWindow()
{
    const DrawingView* view = currentWindow();
    return view ? view->windowHandle() : nullptr;
}

} // namespace

bool mouseHasMoved()
{
    return hasMoved(nullptr);
}

bool mouseHasMovedInCurrentView()
{
    return hasMoved(handleOfWindow());
}

bool mouseHasMovedInCurrentView(ZrPoint<int>& point)
{
    const tagPOINT before = lastSeen;
    // The caller's point replaces the shared place for this call alone, or the other two questions
    // would miss a move that was reported here.
    lastSeen = {point.x, point.y};
    const bool moved = hasMoved(handleOfWindow());
    point.x = lastSeen.x;
    point.y = lastSeen.y;
    lastSeen = before;
    return moved;
}
