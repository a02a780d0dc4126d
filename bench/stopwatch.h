// Prints how long something took, the best of a few runs, and how long all processors worked for it: other
// programs hardly disturb that.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>

struct Taken {
    double waited = 1e12, worked = 1e12; // milliseconds

    void print(const char* what, int times = 1) const
    {
        std::printf("%-60s %9.2f ms %9.2f ms of processors\n", what, waited / times, worked / times);
    }
};

class Stopwatch
{
public:
    void start() { *this = {}; }
    Taken taken() const
    {
        const std::chrono::duration<double, std::milli> waited = std::chrono::steady_clock::now() - m_start;
        return {waited.count(), static_cast<double>(std::clock() - m_work) * 1000 / CLOCKS_PER_SEC};
    }

private:
    std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();
    std::clock_t m_work = std::clock();
};

template <class Work> Taken best(Work work, int runs = 3)
{
    Taken best;
    for (int i = 0; i < runs; ++i) {
        const Stopwatch watch;
        work();
        const Taken taken = watch.taken();
        best = {std::min(best.waited, taken.waited), std::min(best.worked, taken.worked)};
    }
    return best;
}

template <class Work> void report(const char* what, Work work, int runs = 3)
{
    best(work, runs).print(what);
}
