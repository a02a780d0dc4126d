#include "pal/queue/timers.h"

#include "pal/clock.h"

#include <algorithm>
#include <limits>

namespace zr
{
namespace
{
// A single shot that was taken waits here for its callback to be called.
constexpr std::uint64_t Never = std::numeric_limits<std::uint64_t>::max();
// A period of 0 would be due again at once, for ever.
constexpr std::uint32_t ShortestPeriod = 1;

MSG messageOf(const Timer& timer)
{
    MSG message;
    message.hwnd = timer.window;
    message.message = WindowMessage::Timer;
    message.wParam = timer.id;
    message.lParam = timer.callback ? timer.serial : 0;
    return message;
}
} // namespace

std::vector<Timer>::iterator Timers::find(void* window, unsigned long id)
{
    return std::find_if(m_timers.begin(), m_timers.end(),
                        [=](const Timer& timer) { return timer.window == window && timer.id == id; });
}

unsigned long Timers::set(Timer timer)
{
    timer.period = std::max(timer.period, ShortestPeriod);
    timer.due = clockNow() + timer.period;
    timer.serial = ++m_lastSerial;
    const auto running = find(timer.window, timer.id);
    if (running != m_timers.end()) {
        *running = std::move(timer);
        return running->id;
    }
    if (!timer.window)
        timer.id = ++m_lastGivenId;
    m_timers.push_back(std::move(timer));
    return m_timers.back().id;
}

bool Timers::kill(void* window, unsigned long id)
{
    const auto timer = find(window, id);
    if (timer == m_timers.end())
        return false;
    m_timers.erase(timer);
    return true;
}

void Timers::killOfWindow(void* window)
{
    std::erase_if(m_timers, [=](const Timer& timer) { return timer.window == window; });
}

void Timers::killOfOwner(const void* owner)
{
    std::erase_if(m_timers, [=](const Timer& timer) { return timer.owner == owner; });
}

std::vector<Timer>::const_iterator Timers::due(void* window, std::uint64_t now) const
{
    auto first = m_timers.end();
    for (auto timer = m_timers.begin(); timer != m_timers.end(); ++timer) {
        if (timer->due <= now && (!window || timer->window == window) &&
            (first == m_timers.end() || timer->due < first->due))
            first = timer;
    }
    return first;
}

std::optional<MSG> Timers::lookAtDue(void* window, std::uint64_t now) const
{
    const auto timer = due(window, now);
    return timer == m_timers.end() ? std::nullopt : std::optional(messageOf(*timer));
}

std::optional<MSG> Timers::takeDue(void* window, std::uint64_t now)
{
    const auto found = due(window, now);
    if (found == m_timers.end())
        return std::nullopt;
    Timer& timer = m_timers[found - m_timers.begin()];
    const MSG message = messageOf(timer);
    if (!timer.once)
        timer.due = now + timer.period;
    else if (timer.callback)
        timer.due = Never;
    else
        m_timers.erase(found);
    return message;
}

long long Timers::untilNext(std::uint64_t now) const
{
    std::uint64_t next = Never;
    for (const Timer& timer : m_timers)
        next = std::min(next, timer.due);
    if (next == Never)
        return -1;
    return next > now ? static_cast<long long>(next - now) : 0;
}

TimerCallback Timers::callbackFor(const MSG& message)
{
    const auto timer = find(message.hwnd, static_cast<unsigned long>(message.wParam));
    if (timer == m_timers.end() || timer->serial != message.lParam)
        return {};
    TimerCallback callback = timer->callback;
    if (timer->once)
        m_timers.erase(timer);
    return callback;
}
} // namespace zr
