// The clock's own side: how the seat moves it.
#pragma once

#include "pal/clock.h"

namespace zr
{
void useRealClock();
void holdClock();
void moveClock(std::uint32_t milliseconds);
bool clockIsHeld();
} // namespace zr
