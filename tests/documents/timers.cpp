/*
 * Sends messages to DwgViewTimers whose callbacks stop, re-enter or replace their own timer while
 * it fires. The callbacks reach the timers through a shared pointer and count in a shared counter,
 * which is set back to 0 for each row.
 */
#include "documents/DwgViewTimers.h"
#include "pal/View.h"
#include "runtime/ZrPoint.h"

using namespace Quenlark::Zorvexa::PAL;

namespace
{

DwgViewTimers* timers = nullptr;
int calls = 0;

bool twice(void*, unsigned long long)
{
    return ++calls < 2;
}

bool whileItWaits(void*, unsigned long long id)
{
    ++calls;
    EXPECT_TRUE(timers->processTimerMsg(id)); // the message comes again before the callback is done
    return true;
}

// The test goes on sending the old id, so a count of 1 also needs the new timer to have a
// different id; otherwise twice would be called and count on.
bool replacesItself(void*, unsigned long long id)
{
    ++calls;
    timers->killTimer(id);
    timers->addTimer(10, twice, nullptr, true);
    return false;
}

} // namespace

TEST(ViewTimers, StandCallbacksThatChangeThem)
{
    const auto window = WindowingSystem::DeviceContext::createDefault({100, 100});
    View view(window.window());
    DwgViewTimers all(&view);
    timers = &all;
    const struct {
        DwgViewTimers::Callback callback;
        bool repeats;
        int calls; // of three messages
    } rows[] = {{twice, true, 2}, {twice, false, 1}, {whileItWaits, true, 3}, {replacesItself, true, 1}};
    for (const auto& row : rows) {
        calls = 0;
        const auto id = all.addTimer(10, row.callback, nullptr, row.repeats);
        ASSERT_NE(id, 0);
        for (int message = 0; message < 3; ++message)
            all.processTimerMsg(id);
        EXPECT_EQ(calls, row.calls);
        all.killTimer(id);
    }
    EXPECT_FALSE(all.processTimerMsg(1)); // the view's own
}
