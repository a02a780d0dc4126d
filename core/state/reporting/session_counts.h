// How well the program does for its user: sessions, clean ends, crashes and hours of use, of one build. The
// settings keep them, and only reports of crashes tell them.
#pragma once

#include <cstdint>

void startSessionCounts(); // a session begins
void countCleanEnd();      // it ends as it should
void noteForeignDrawing(); // it opened one that another maker's program had saved
long long secondsOfSession();

struct SessionCounts {
    static constexpr std::uint64_t unitsPerSecond = 10'000'000;

    // Of the processor, of the clock, and of the processor in sessions with foreign drawings. In units.
    std::uint64_t worked = 0, lasted = 0, workedOnForeign = 0;
    std::uint32_t crashes = 0, crashesOnForeign = 0;
    std::uint32_t sessions = 0, cleanEnds = 0;
};
SessionCounts countCrash(); // with this one
