// Measures how many pictures a second the display shows. Several measurements may run at a time.
#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace ZrBenchmark
{
struct BenchmarkResults {
    long id = 0;
    std::string name;
    int averageFrameRate = 0; // a second
    int deviation = 0;        // of the rates from one picture to the next
    long long duration = 0;   // milliseconds
    std::size_t frames = 0;
};

using Time = std::chrono::steady_clock::time_point;

class Benchmark
{
public:
    static Benchmark& instance();

    long setupBenchmark(const std::string& name); // its id
    void startTrackingFPS(long id, Time now = std::chrono::steady_clock::now());
    void sampleFPS(Time now = std::chrono::steady_clock::now()); // after each picture
    // Null for an unknown id.
    std::shared_ptr<BenchmarkResults> stopTrackingFPS(long id, Time now = std::chrono::steady_clock::now());
    bool isTracking() const { return m_isTracking; }

private:
    struct Run {
        std::string name;
        Time start;
        std::vector<Time> frames;
    };

    std::map<long, Run> m_runs;
    long m_nextId = 0;
    bool m_isTracking = false;
};
} // namespace ZrBenchmark
