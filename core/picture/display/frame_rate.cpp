/*
 * Collects the times at which pictures were shown and makes an average rate and its spread of
 * them. A measurement is set up under a name, started and stopped with the id this returns;
 * stopping hands out the results and forgets the id. One shared instance holds the measurements.
 */
#include "display/frame_rate.h"

#include <cmath>

using namespace std::chrono;

namespace ZrBenchmark
{
namespace
{
// Pictures of the same moment have no rate.
int deviationOf(const std::vector<Time>& frames, int average)
{
    // Pictures at 0, 20 and 60 ms have rates of 50 and 25. With an average of 38 the squares are
    // 144 and 169; half of 313 is cut to 156, and its root gives 12.
    constexpr long long second = 1'000'000'000;
    long long squares = 0;
    for (std::size_t i = 1; i < frames.size(); ++i)
        if (const long long between = nanoseconds(frames[i] - frames[i - 1]).count(); between > 0) {
            const long long difference = second / between - average;
            squares += difference * difference;
        }
    const auto intervals = static_cast<long long>(frames.size()) - 1;
    return intervals > 0 ? static_cast<int>(std::lround(std::sqrt(squares / intervals))) : 0;
}
} // namespace

Benchmark& Benchmark::instance()
{
    static Benchmark benchmark;
    return benchmark;
}

long Benchmark::setupBenchmark(const std::string& name)
{
    m_runs[m_nextId].name = name;
    return m_nextId++;
}

void Benchmark::startTrackingFPS(long id, Time now)
{
    const auto run = m_runs.find(id);
    if (run == m_runs.end())
        return;
    run->second.start = now;
    m_isTracking = true;
}

void Benchmark::sampleFPS(Time now)
{
    for (auto& [id, run] : m_runs)
        run.frames.push_back(now);
}

std::shared_ptr<BenchmarkResults> Benchmark::stopTrackingFPS(long id, Time now)
{
    const auto found = m_runs.find(id);
    if (found == m_runs.end())
        return nullptr;
    const Run run = std::move(found->second);
    m_runs.erase(found);
    // Goes on while another run is left, so stopping one measurement doesn't end the rest.
    m_isTracking &= !m_runs.empty();

    auto results = std::make_shared<BenchmarkResults>();
    results->id = id;
    results->name = run.name;
    results->frames = run.frames.size();
    results->duration = duration_cast<milliseconds>(now - run.start).count();
    // 90 pictures in 1500 ms give 60. Without a whole millisecond the rate stays 0, as there is
    // nothing to divide by.
    if (results->duration > 0)
        results->averageFrameRate = static_cast<int>(std::lround(
            1000.0 * static_cast<double>(run.frames.size()) / static_cast<double>(results->duration)));
    results->deviation = deviationOf(run.frames, results->averageFrameRate);
    return results;
}
} // namespace ZrBenchmark
