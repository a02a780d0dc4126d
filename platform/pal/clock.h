// The one clock that timers, tick counts and waits read. Scripts and tests move it by hand.
#pragma once

#include <cstdint>

namespace zr
{
// Milliseconds since some moment before the start; never goes back.
std::uint64_t clockNow();

// Waits so long. A clock that is moved by hand is moved on instead, so nothing ever hangs on it.
void sleep(std::uint32_t milliseconds);
} // namespace zr

namespace Quenlark::Zorvexa::PAL::TickCount
{
std::uint32_t getTickCount();
}
