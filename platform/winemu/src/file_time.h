// Steps of 100 ns since 1601, and what the system counts since 1970.
#pragma once

#include "winemu/time.h"

#include <ctime>

namespace zr
{
inline constexpr long long TicksPerSecond = 10'000'000;
inline constexpr long long SecondsFrom1601To1970 = 11'644'473'600;

inline FILETIME fileTimeOf(const timespec& time)
{
    // What is left below 100 ns is dropped: 250 ns count as 2 steps.
    const long long ticks = (time.tv_sec + SecondsFrom1601To1970) * TicksPerSecond + time.tv_nsec / 100;
    return {static_cast<DWORD>(ticks), static_cast<DWORD>(ticks >> 32)};
}

inline timespec unixTimeOf(const FILETIME& time)
{
    const long long ticks = static_cast<long long>(time.dwHighDateTime) << 32 | time.dwLowDateTime;
    // The remainder is taken before the shift to 1970, so it stays positive for times between 1601
    // and 1970: half a second before 1970 gives -1 s and 500,000,000 ns.
    return {ticks / TicksPerSecond - SecondsFrom1601To1970, ticks % TicksPerSecond * 100};
}
} // namespace zr
