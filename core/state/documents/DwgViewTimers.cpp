/*
 * Keeps a list of a view's timers beside those of the platform, so that a timer message finds its
 * callback. addTimer() enters a timer in both, killSingleTimer() takes it out of both, and
 * processTimerMsg() runs the callback and decides whether the timer stays.
 */
#include "documents/DwgViewTimers.h"

#include "pal/Timer.h"

namespace Timer = Quenlark::Zorvexa::PAL::Timer;

DwgViewTimers::~DwgViewTimers()
{
    while (!m_timers.empty())
        killSingleTimer(&m_timers.front());
}

unsigned long long DwgViewTimers::addTimer(unsigned intervalMs, Callback callback, void* data, bool repeating)
{
    if (!m_view)
        return 0;

    // The search starts behind the last id given, so one that was just freed isn't used again at
    // once. After 32766 comes 16384.
    unsigned long long id = idAfter(m_lastId);
    while (findTimer(id)) {
        id = idAfter(id);
        if (id == m_lastId)
            return 0;
    }

    const int hint = repeating ? Timer::Repeat : Timer::OneShot;
    const unsigned long long timerId = Timer::SetTimer(m_view, id, intervalMs, nullptr, hint);
    if (!timerId)
        return 0;

    m_lastId = id;
    m_timers.push_front({intervalMs, timerId, callback, data, repeating, ++m_generation});
    return timerId;
}

DwgViewTimers::SingleTimer* DwgViewTimers::findTimer(unsigned long long timerId)
{
    const auto timer = std::find_if(m_timers.begin(), m_timers.end(),
                                    [&](const SingleTimer& each) { return each.timerId == timerId; });
    return timer == m_timers.end() ? nullptr : &*timer;
}

void DwgViewTimers::killTimer(unsigned long long timerId)
{
    if (SingleTimer* timer = findTimer(timerId))
        killSingleTimer(timer);
}

void DwgViewTimers::killSingleTimer(SingleTimer* timer)
{
    Timer::KillTimer(m_view, timer->timerId);
    m_timers.remove_if([&](const SingleTimer& each) { return &each == timer; });
}

// A callback may kill its own timer, start others, or wait for input: nothing of the list is held meanwhile.
bool DwgViewTimers::processTimerMsg(unsigned long long timerId)
{
    SingleTimer* timer = findTimer(timerId);
    if (!timer)
        return false;

    if (!timer->repeating) {
        // Copied, since killing it frees the list's element before the callback runs.
        const SingleTimer fired = *timer;
        killSingleTimer(timer);
        fired.doCallback();
        return true;
    }

    // The callback is still waiting further up the stack: the message counts as handled, but
    // doesn't enter it again.
    if (timer->inCallback)
        return true;
    timer->inCallback = true;
    const unsigned started = timer->generation;
    const bool goesOn = SingleTimer(*timer).doCallback();

    timer = findTimer(timerId);
    // Killed meanwhile, or its id went to a later timer, whose state must not be touched.
    if (!timer || timer->generation != started)
        return true;
    if (goesOn)
        timer->inCallback = false;
    else
        killSingleTimer(timer);
    return true;
}
