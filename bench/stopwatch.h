// Prints how long something took, the best of a few runs.
#pragma once

#include <algorithm>
#include <chrono>
#include <cstdio>

template <class Work> double seconds(Work work)
{
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

template <class Work> void report(const char* what, Work work, int runs = 3)
{
    double best = 1e9;
    for (int i = 0; i < runs; ++i)
        best = std::min(best, seconds(work));
    std::printf("%-60s %9.2f ms\n", what, best * 1000);
}
