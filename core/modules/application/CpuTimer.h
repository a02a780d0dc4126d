// Measures how long work takes, in ticks of a nanosecond.
#pragma once

#include <chrono>

#include "runtime/ZrString.h"

double microSecsPerTick(); // of 16 ticks
void tickValueToSecs(const long long& ticks, double* seconds);
void tickValueToMicroSecs(const long long& ticks, double* microseconds);
unsigned long tickValueToAscii(const long long& ticks, wchar_t* buffer,
                               unsigned long size); // digits; 0: no room
void tickValueToCStr(const long long& ticks, ZrString* text);

class CpuTimer
{
public:
    enum TimerError : int { AlreadyStarted = 0, NotStarted = 1 };

    void start();
    void stop();
    long long total() const { return m_total; }

    ZrString totalStr() const;
    ZrString totalSecsStr(const wchar_t* format) const; // with one number, "%.3f"
    ZrString totalMicroSecsStr(const wchar_t* format) const;
    static void error(TimerError error); // tells the user

private:
    std::chrono::steady_clock::time_point m_start;
    long long m_total = 0;
    bool m_isRunning = false;
};
