// Timers that a view sets for itself. Those of others have ids from DwgViewTimers.
#pragma once

namespace ViewTimer
{
inline constexpr unsigned long RightButton = 5;
inline constexpr unsigned long Synchronise = 51;
} // namespace ViewTimer
