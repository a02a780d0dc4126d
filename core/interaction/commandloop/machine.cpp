/*
 * Joins the command loop to keyboard, pointer and message queue through plain functions. Most of
 * them pass a call on to the active throat and do nothing, or answer 0 or false, when there is
 * none. The pointer tests look into the queue without taking the message out, and share one last
 * position and one time limit.
 */
#include "commandloop/machine.h"

#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/message_loop.h"
#include "commandloop/message_names.h"
#include "display/ZrDisplay.h"
#include "documents/low_memory.h"
#include "dynamicinput/CZrDynInput.h"
#include "input/request_bits.h"
#include "pal/clock.h"
#include "pal/queue.h"
#include "reporting/fatal_error.h"
#include "runtime/ZrPoint.h"
#include "window/ZrApViewImp.h"

// In units of the clock that hasMoved reads, and compared strictly: after a look at 100 with a
// limit of 1, a call at 101 answers false and one at 102 looks again.
int MouseMoveElapsedThreshold = 1;

namespace
{

tagPOINT lastSeen; // where the pointer was when it had moved last

// Looks for a move that waits in the queue. One limit for all views.
bool hasMoved(void* window)
{
    static std::uint64_t lastLook = 0;
    const std::uint64_t now = zr::clockNow();
    if (now <= lastLook + static_cast<unsigned>(MouseMoveElapsedThreshold))
        return false;
    lastLook = now;

    MSG message;
    constexpr auto move = zr::WindowMessage::MouseMove;
    if (!zr::peekMessage(message, window, move, move, zr::Take::Look))
        return false;
    // Each half is signed, as coordinates can be negative: 0xFFFF in the low word is x = -1.
    const tagPOINT point{static_cast<short>(message.lParam & 0xFFFF),
                         static_cast<short>(message.lParam >> 16)};
    if (point == lastSeen)
        return false;
    // Remembered before dynamic input is asked, so the same point isn't judged twice.
    lastSeen = point;
    const CZrDynInput* input = zredGetCurDynInputManager();
    return !input || !input->isVisible() || input->hasMouseReallyMoved(window, point.x, point.y);
}

void* currentWindow()
{
    const ZrApViewImp* view = ZrApViewImp::getImp(curView());
    return view ? view->windowHandle() : nullptr;
}

} // namespace

unsigned conin()
{
    CCmdThroat* throat = GetActiveCmdThroat();
    return throat ? throat->conin() : 0;
}

int conout(const wchar_t* text, int count)
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    if (!throat || count < 1)
        return 0;
    // The last character goes alone, because its conout gives the result: for "abc" and 3,
    // osstring gets "ab" and conout gets 'c'. A null at the end is left out and gives 0.
    if (count > 1)
        throat->osstring(text, count - 1);
    return text[count - 1] ? throat->conout(text[count - 1]) : 0;
}

void more(int on)
{
    if (CCmdThroat* const throat = GetActiveCmdThroat())
        throat->more(on);
}

bool usrbrk()
{
    CCmdThroat* throat = GetActiveCmdThroat();
    if (throat && throat->usrbrk())
        return true;
    // Low memory counts as a cancel, so long work ends early; qusrbrk leaves this check out.
    bool outOfMemory = false;
    ZrLowMemCheckHelper::lmcForUsrbrk(outOfMemory);
    return outOfMemory;
}

bool qusrbrk()
{
    CCmdThroat* throat = GetActiveCmdThroat();
    return throat && throat->qusrbrk();
}

bool mouseHasMoved()
{
    return hasMoved(nullptr);
}

bool mouseHasMovedInCurrentView()
{
    return hasMoved(currentWindow());
}

bool mouseHasMovedInCurrentView(ZrPoint<int>& point)
{
    // Compares with the caller's point instead of the shared one, which is put back afterwards.
    // The time limit stays shared, so a call that comes too soon answers false and leaves the
    // point as it was.
    const tagPOINT before = lastSeen;
    lastSeen = {point.x, point.y};
    const bool moved = hasMoved(currentWindow());
    point.x = lastSeen.x;
    point.y = lastSeen.y;
    lastSeen = before;
    return moved;
}

int win_event()
{
    ZrApAppImp* app = ZrApAppImp::theApp();
    if (!app)
        return 0;
    CCmdThroatReactor::sendPollForInputNotification(GetActiveCmdThroat());
    // When the message loop ends, quitting is only requested; the caller still gets 1.
    if (!runMessageLoop())
        app->requestQuit();
    return 1;
}

void machterm(int)
{
    if (CCmdThroat* throat = GetActiveCmdThroat()) {
        throat->flush_all_keys();
        throat->forgetTypedKeys();
    }
}

[[maybe_unused]] static const bool endsWithSystem = onSystemEnd([] {
    if (ZrDisplay* const display = ZrDisplay::curDisplay())
        display->End();
    machterm(0);
});

void zrexit(unsigned)
{
    if (CCmdThroat* const throat = GetActiveCmdThroat())
        throat->requestExit();
    systerm(0);
}
