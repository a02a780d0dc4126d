/*
 * Drives the message queue through a Seat that stands in for screen, keyboard, pointer and clock.
 * Tests put input in with the seat's calls, then take messages one by one or with takeAll(), which
 * also dispatches them. The clock is held, so timers become due only when a test moves it. Seat
 * and queue outlive a test, so keys and buttons have to be let go again.
 */
#include "pal/clock.h"
#include "pal/Operation.h"
#include "pal/queue.h"
#include "pal/Seat.h"
#include "pal/Timer.h"
#include "pal/View.h"
#include "runtime/ZrPoint.h"

#include <thread>

using namespace Quenlark::Zorvexa::PAL;
using zr::Seat;
using zr::Take;
namespace Key = zr::Key;
namespace WindowMessage = zr::WindowMessage;

namespace
{
class Messages : public testing::Test
{
protected:
    void SetUp() override
    {
        seat.holdClock();
        seat.setFocus(window);
    }
    void TearDown() override
    {
        seat.destroyWindow(window);
        seat.useRealClock();
    }

    std::vector<std::uint32_t> takeAll()
    {
        std::vector<std::uint32_t> taken;
        for (MSG message; zr::takeMessage(message, 0);) {
            taken.push_back(message.message);
            zr::dispatchMessage(message);
        }
        return taken;
    }

    // The window is made through seat, so seat has to be declared first.
    Seat& seat = Seat::get();
    void* window = seat.makeWindow(nullptr, {40, 60, 1240, 860});
};

using Numbers = std::vector<std::uint32_t>;
} // namespace

TEST_F(Messages, ComePostedFirstThenPaintsThenDueTimers)
{
    View view(window);
    Timer::SetTimer(&view, 7, 100);
    seat.moveClock(100);
    seat.invalidate(window);
    seat.invalidate(window);
    seat.movePointer(window, {3, 4});

    // The order is not that of the calls: the timer was due first and comes last. The two calls of
    // invalidate() give one paint.
    EXPECT_EQ(takeAll(), (Numbers{WindowMessage::MouseMove, WindowMessage::Paint, WindowMessage::Timer}));
}

TEST_F(Messages, ADueTimerIsNoInputThatWaits)
{
    View view(window);
    Timer::SetTimer(&view, 7, 100);
    seat.moveClock(100);
    MSG message;
    // Without a range the peek passes over the due timer; asked for by its number, the same timer
    // is found.
    EXPECT_FALSE(zr::peekMessage(message, nullptr, 0, 0, Take::Look));
    EXPECT_TRUE(zr::peekMessage(message, nullptr, WindowMessage::Timer, WindowMessage::Timer, Take::Look));
}

TEST_F(Messages, KeysGoToTheWindowThatHasTheFocusWhenTheyAreTaken)
{
    void* box = seat.makeWindow(window, {0, 0, 10, 10});
    seat.typeCharacter(L'1');
    MSG message;
    ASSERT_TRUE(zr::takeMessage(message, 0));
    EXPECT_EQ(message.hwnd, window);
    // The character is already in the queue when the focus moves, yet it goes to the box. So the
    // window is chosen on taking, not on typing.
    seat.setFocus(box);
    ASSERT_TRUE(zr::takeMessage(message, 0));
    EXPECT_EQ(message.hwnd, box);
    EXPECT_EQ(message.message, WindowMessage::Character);
    seat.destroyWindow(box);
    EXPECT_EQ(seat.focus(), window);
    EXPECT_EQ(takeAll(), Numbers{WindowMessage::KeyUp});
}

TEST_F(Messages, AKeyIsHeldAsOfTheClickThatIsHandled)
{
    seat.pressKey(Key::Shift);
    seat.pressButton(window, {5, 5}, Seat::Button::Left);
    seat.releaseKey(Key::Shift);
    EXPECT_FALSE(Operation::isKeyPressedAsync(Key::Shift));

    MSG message;
    zr::takeMessage(message, 0);
    // The first message was the key, this one is the click. Shift is up by now, but its release
    // still waits in the queue, so the click and isKeyPressed() see it held.
    ASSERT_TRUE(zr::takeMessage(message, 0));
    EXPECT_EQ(message.wParam, zr::KeyFlag::Left | zr::KeyFlag::Shift);
    EXPECT_TRUE(Operation::isKeyPressed(Key::Shift));
    takeAll();
    EXPECT_FALSE(Operation::isKeyPressed(Key::Shift));
    seat.releaseButton(window, {5, 5}, Seat::Button::Left);
    takeAll();
}

TEST_F(Messages, EscapeBreaksALongCommandUntilItIsTakenOrDrained)
{
    EXPECT_FALSE(Operation::userBreak(true, 333));
    // Joined at once, so the key is surely in the queue before userBreak() looks.
    std::thread([this] { seat.typeKey(Key::Escape); }).join();
    EXPECT_TRUE(Operation::userBreak(true, 333));
    EXPECT_FALSE(Operation::userBreak(false, 333));
    Operation::drainKeyQueue();
    EXPECT_FALSE(Operation::userBreak(true, 333));
    EXPECT_TRUE(takeAll().empty());
}

TEST_F(Messages, KeysAreLetGoAlsoWhenNobodyReadsOfIt)
{
    seat.pressKey(Key::Shift);
    seat.pressButton(window, {5, 5}, Seat::Button::Left);
    takeAll();
    seat.releaseKey(Key::Shift);
    // The release is thrown away unread, but the key must count as let go all the same.
    Operation::drainKeyQueue();
    EXPECT_FALSE(Operation::isKeyPressed(Key::Shift));
    seat.setEnabled(window, false);
    seat.releaseButton(window, {5, 5}, Seat::Button::Left);
    // The window is disabled, so the button's release arrives as None; the button's state has to
    // change even so.
    EXPECT_EQ(takeAll(), Numbers{WindowMessage::None});
    EXPECT_FALSE(Operation::isKeyPressed(Key::LeftButton));
}

TEST_F(Messages, PointerPlacesAreClientPixelsWithTheirSign)
{
    void* inside = seat.makeWindow(window, {100, 100, 200, 200});
    View view(inside);
    seat.setCapture(inside);
    seat.movePointer(window, {90, 110});
    ZrPoint<int> to;
    // The pointer is at 90 in the window and the inner one begins at 100, so x is -10. On the
    // screen that is 40 + 90 = 130. The capture brings the move to the inner window although the
    // pointer is outside it.
    EXPECT_TRUE(view.mouseMoveEventPending({0, 0}, to));
    EXPECT_EQ(to, (ZrPoint<int>{-10, 10}));
    EXPECT_EQ(seat.pointer(), (tagPOINT{130, 170}));
    EXPECT_EQ(view.clientToScreen(to), (ZrPoint<int>{130, 170}));
    seat.destroyWindow(inside);
    EXPECT_TRUE(takeAll().empty()) << "messages of a window go with it";
}

TEST_F(Messages, TimersFireInOrderWhenTheClockIsMovedFromOneToTheNext)
{
    static std::vector<unsigned long> fired;
    fired.clear();
    const Timer::Callback note = [](View*, unsigned, unsigned long id, unsigned) { fired.push_back(id); };
    View view(window);
    Timer::SetTimer(&view, 1, 300, note);
    Timer::SetTimer(&view, 2, 200, note);
    Timer::SetTimer(&view, 3, 250, note, Timer::OneShot);
    for (int left = 600; left > 0;) {
        // Steps of 200, 50, 50, 100 and 200 stop at each due time. One jump of 600 would not show
        // the order in between; at 600 timers 1 and 2 are due together.
        const int step = std::min(left, seat.untilNextTimer());
        seat.moveClock(step);
        left -= step;
        takeAll();
    }
    EXPECT_EQ(fired, (std::vector<unsigned long>{2, 3, 1, 2, 1, 2}));
}

TEST_F(Messages, NoTimerCallsAViewThatIsGone)
{
    static int calls;
    calls = 0;
    MSG message;
    {
        View view(window);
        Timer::SetTimer(&view, 1, 10, [](View*, unsigned, unsigned long, unsigned) { ++calls; });
        seat.moveClock(10);
        ASSERT_TRUE(zr::takeMessage(message, 0));
    }
    // The message was taken while the view lived and is dispatched after its end, so it must not
    // reach the callback.
    zr::dispatchMessage(message);
    seat.moveClock(100);
    takeAll();
    EXPECT_EQ(calls, 0);
}

TEST_F(Messages, ASleepMovesAClockThatIsHeld)
{
    const auto start = zr::clockNow();
    zr::sleep(1000000);
    EXPECT_EQ(zr::clockNow() - start, 1000000u);
}

TEST_F(Messages, AnotherThreadEndsTheSleepOfTheLoop)
{
    MSG message;
    std::thread other([this] { zr::postMessage(window, 1030, 1, 2); });
    EXPECT_TRUE(zr::takeMessage(message, -1));
    other.join();
    EXPECT_EQ(message.lParam, 2);

    std::thread waker(zr::wake);
    // A wake ends the wait without a message, hence false. The thread may run before the wait
    // begins, and the wake has to count then too.
    EXPECT_FALSE(zr::takeMessage(message, -1));
    waker.join();
}
