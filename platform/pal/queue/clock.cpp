/*
 * Tells milliseconds from the steady clock plus an offset, or from the offset alone while the
 * clock is held. Holding and releasing carry the current time over, so readers see no jump.
 */
#include "pal/queue/clock.h"

#include <atomic>
#include <chrono>
#include <thread>

namespace zr
{
namespace
{
std::atomic<bool> held{false};
// Added to the system's clock while ours runs, the time itself while it is held.
std::atomic<std::uint64_t> offset{0};

std::uint64_t systemNow()
{
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}
} // namespace

std::uint64_t clockNow()
{
    return held ? offset.load() : systemNow() + offset;
}

bool clockIsHeld()
{
    return held;
}

void useRealClock()
{
    // With 1250 held and the system at 1600, the offset becomes -350, wrapped as unsigned, and the
    // sum wraps back to 1250.
    if (held.exchange(false))
        offset -= systemNow();
}

void holdClock()
{
    if (!held.exchange(true))
        offset += systemNow();
}

void moveClock(std::uint32_t milliseconds)
{
    offset += milliseconds;
}

void sleep(std::uint32_t milliseconds)
{
    if (held)
        moveClock(milliseconds);
    else
        std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}
} // namespace zr

namespace Quenlark::Zorvexa::PAL::TickCount
{
std::uint32_t getTickCount()
{
    return static_cast<std::uint32_t>(zr::clockNow());
}
} // namespace Quenlark::Zorvexa::PAL::TickCount
